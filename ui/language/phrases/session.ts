export const sessionPhrases: Readonly<Record<string, string>> = {
  // The access gate
  'Role disabled': 'Naka-off ang role',
  'This role is currently inactive for this business. Ask the Owner to enable it in Role Access.':
    'Hindi active ang role na ito sa negosyo ngayon. Ipa-on ito sa may-ari sa Role Access.',
  'Owner account moved to another device': 'Nalipat ang owner account sa ibang device',
  'Only one owner device can be active at a time. You are signed in as the owner, so you can move owner access back to this device now.':
    'Isang owner device lang ang puwedeng active. Naka-login ka bilang may-ari, kaya puwede mo nang ibalik dito ang owner access.',
  'Return to login': 'Bumalik sa login',
  'Back to Login': 'Bumalik sa Login',
  'Use owner account on this device': 'Gamitin ang owner account sa device na ito',
  'Moving owner access…': 'Inililipat ang owner access…',
  'Could not move owner access. Check the connection and try again.':
    'Hindi mailipat ang owner access. I-check ang internet at subukan ulit.',
  'Owner access cannot be moved from this device yet.':
    'Hindi pa maililipat ang owner access mula sa device na ito.',
  'Role-limited device': 'May limit ang device na ito',
  'This device can take orders, complete sales, print to its paired receipt printer and send kitchen slips only.':
    'Pagkuha ng order, pagbenta, pag-print sa naka-pair na printer, at pagpadala ng kitchen slip lang ang kaya ng device na ito.',
  "This device is reserved for kitchen tickets and today's kitchen export.":
    'Para lang sa kitchen tickets at sa kitchen export ngayong araw ang device na ito.',
  'This display is reserved for customer-facing order status.':
    'Para lang sa order status na nakikita ng customer ang display na ito.',
  'This device is reserved for assigned rider deliveries.':
    'Para lang sa mga delivery na naka-assign sa rider ang device na ito.',
  'Access not available': 'Walang access dito',
  'Your role permissions do not include this Korvel screen.':
    'Hindi kasama ang screen na ito sa permissions ng role mo.',
  'Branch data is private': 'Private ang data ng branch',
  'This Main Device has not been allowed to view this dataset from the selected branch. Enable it in Settings › Branches › Workspace Main visibility.':
    'Hindi pa pinapayagan ang Main Device na ito na makita ang data ng napiling branch. I-on ito sa Settings › Branches › Workspace Main visibility.',
  'Open Settings': 'Buksan ang Settings',
  'Access check could not finish': 'Hindi natapos ang access check',
  'Your saved session is still available. Check the connection, then try this screen again.':
    'Naka-save pa rin ang login mo. I-check ang connection, tapos buksan ulit ang screen.',
  'Retry access check': 'Subukan ulit ang access check',

  // The landing page
  'Welcome to': 'Welcome sa',
  'Manage every business and branch in one place.': 'Lahat ng negosyo at branch mo, nasa iisang app.',
  'Manage hardware sales, inventory, orders, purchasing, and payments in one place.':
    'Benta, stock, orders, pagbili, at bayad ng hardware mo, nasa iisang app.',
  Works: 'Gumagana nang',
  'Slide to open →': 'I-slide para buksan →',
  'Works Offline': 'Kahit Offline',
  'Works Online': 'Kapag Online',
  'Sell without internet.': 'Benta kahit walang internet.',
  'Continue selling even without internet.': 'Tuloy ang benta kahit walang internet.',
  'Syncs when connected.': 'Nagsi-sync kapag may internet.',
  'Sync automatically once connected.': 'Kusang nagsi-sync kapag may internet na.',
  'For Filipino Biz': 'Para sa Pinoy',
  'For Filipino Businesses': 'Para sa negosyong Pinoy',
  'Built for Filipinos': 'Gawa para sa Pinoy',
  'Built for Hardware': 'Gawa para sa Hardware',
  'Retail, food & services.': 'Tindahan, pagkain, serbisyo.',
  'Retail, cafe, restaurant, services & more.': 'Tindahan, cafe, restaurant, serbisyo at iba pa.',
  'Designed for retail, cafes, restaurants, services and more.':
    'Para sa tindahan, cafe, restaurant, serbisyo at iba pa.',
  'Stock, orders & deliveries.': 'Stock, orders at delivery.',
  'Stock, orders, purchasing and deliveries.': 'Stock, orders, pagbili at delivery.',
  'Designed for hardware stores, building supplies, and material sales.':
    'Para sa hardware, building supplies, at construction materials.',
  'A Zandoro Business Module': 'Isang Zandoro Business Module',
  'Your Business. Your Data. Your Way.': 'Negosyo mo. Data mo. Paraan mo.',
  'Created by': 'Gawa ng',
  'Privacy Policy': 'Privacy Policy',
  'Terms of Service': 'Terms of Service',
};
