/** The home page, and what each kind of business calls its screens. */
export const dashboardPhrases: Readonly<Record<string, string>> = {
  'Good morning': 'Magandang umaga',
  'Good afternoon': 'Magandang hapon',
  'Good evening': 'Magandang gabi',
  'Good morning, there': 'Magandang umaga po',
  'Good afternoon, there': 'Magandang hapon po',
  'Good evening, there': 'Magandang gabi po',
  'The law firm screens are not part of this app.': 'Wala sa app na ito ang mga screen ng law firm.',

  'Your business is on this device alone': 'Nasa device na ito lang ang negosyo mo',
  'If it is lost or cleared, your sales are gone. An email and a password bring them back.':
    'Kapag nawala o nabura ito, mawawala ang mga benta mo. Maibabalik ang mga ito ng email at password.',
  'Add an email': 'Magdagdag ng email',

  // Menu tiles
  'Cafe POS': 'Cafe POS',
  'Ingredients & Inventory': 'Sangkap at inventory',
  'Customers & Loyalty': 'Customer at loyalty',
  'Credit / House Accounts': 'Utang ng mga suki',
  'Cafe Equipment': 'Gamit ng cafe',
  'Cafe Settings': 'Settings ng cafe',
  'Menu & Inventory': 'Menu at inventory',
  'Restaurant Equipment': 'Gamit ng restaurant',
  'Restaurant Settings': 'Settings ng restaurant',
  'Fitness POS / Front Desk': 'Fitness POS / Front desk',
  'Bookings & Check-ins': 'Booking at check-in',
  'Products & Equipment': 'Mga produkto at gamit',
  'Member Balances': 'Balanse ng member',
  'Member & Staff Attendance': 'Attendance ng lahat',
  'Fitness Settings': 'Settings ng gym',
  'Medical Supplies': 'Medical supplies',
  'Patient Balances': 'Balanse ng pasyente',
  'Laundry Order': 'Order ng labada',
  'Active Orders': 'Mga order ngayon',
  'Credit / Customer Balance': 'Utang ng customer',
  'Laundry Settings': 'Settings ng laundry',
  'Transaction History': 'Mga transaksyon',
  'Client Balances': 'Balanse ng kliyente',
  'Salon Accessories': 'Gamit ng salon',
  'Salon Settings': 'Settings ng salon',
  'Clients & Parties': 'Kliyente at kasangkot',
  'Notarial Register': 'Talaan ng notaryo',
  'Documents & Signer': 'Dokumento at pirma',
  'Reports & Exports': 'Report at export',

  // Counters
  'Brelis POS': 'Brelis POS',
  'Offline-first retail checkout.': 'Tuloy ang benta kahit walang internet.',
  'Counter orders, parked orders, and quick bill-out.':
    'Order sa counter, naka-park na order, at mabilis na bill-out.',
  'Tables, open bills, immediate bill-out, and settlement.': 'Mga mesa, bukas na bill, bill-out, at bayad.',
  'Retail sales, fractional units, deposits, and customer accounts.':
    'Benta, tingi, deposit, at account ng customer.',
  'Memberships, services, class packs, and merchandise checkout.':
    'Membership, serbisyo, mga klase, at paninda.',
  'Patient services, packages, consumables, deposits, and payments.':
    'Serbisyo sa pasyente, package, gamit, deposit, at bayad.',
  'Laundry services, deposits, balances, add-ons, and retail supplies.':
    'Labada, deposit, balanse, dagdag, at mga paninda.',
  'Services, retail products, clients, and technicians in one checkout.':
    'Serbisyo, produkto, kliyente, at staff sa iisang bayaran.',
  'Sell products and services, or prepare a quotation.':
    'Magbenta ng produkto at serbisyo, o gumawa ng quotation.',
  'Shared legal matters, parties, internal notes, and deadlines.':
    'Mga kaso, kasangkot, tala, at deadline ng buong opisina.',

  // Stock
  'Retail Inventory': 'Inventory ng tindahan',
  'Merchandise Inventory': 'Inventory ng paninda',
  'Products, stock, purchasing, and movement history.': 'Produkto, stock, pamimili, at galaw ng stock.',
  'Ingredients, merchandise, recipes, and stock movements.': 'Sangkap, paninda, recipe, at galaw ng stock.',
  'Ingredients, recipes, kitchen stock, and movements.': 'Sangkap, recipe, stock sa kusina, at galaw nito.',
  'Products, selling units, pack conversions, serials, and warranties.':
    'Produkto, units, palitan ng pack, serial number, at warranty.',
  'Stock-tracked merchandise and optional service consumables.': 'Panindang binibilang at gamit sa serbisyo.',
  'Clinic consumables, optional service usage, and stock movements.':
    'Gamit ng clinic, nagamit sa serbisyo, at galaw ng stock.',
  'Detergent, softener, packaging, retail supplies, and stock movements.':
    'Sabon, fabcon, balot, paninda, at galaw ng stock.',
  'Services, retail consumables, service recipes, purchasing, and movement history.':
    'Serbisyo, paninda, gamit kada serbisyo, pamimili, at galaw ng stock.',
  'Products, stock, services, pricing, and movement history.':
    'Produkto, stock, serbisyo, presyo, at galaw ng stock.',
  'Attorney books, live availability, gaps, and reservations.':
    'Mga libro ng abogado, bakante, puwang, at reserbado.',

  // The day's figures
  'Actual Cashbox': 'Laman ng kaha',
  'Sales Breakdown': 'Breakdown ng benta',
  'Activity Feed': 'Mga ginawa ngayon',
  'Counter Sales Today': 'Benta sa counter ngayon',
  'Cafe Sales Mix': 'Hati ng benta ng cafe',
  'Cafe Activity': 'Nangyari sa cafe',
  'Settled Bills Today': 'Bayad na bill ngayon',
  'Restaurant Sales Mix': 'Hati ng benta ng restaurant',
  'Service Activity': 'Takbo ng serbisyo',
  'Sales & Deposits Today': 'Benta at deposit ngayon',
  'Hardware Sales Mix': 'Hati ng benta ng hardware',
  'Fulfillment Activity': 'Takbo ng mga order',
  'Collections Today': 'Nakolekta ngayon',
  'Membership & Sales Mix': 'Hati ng membership at benta',
  'Member Activity': 'Galaw ng mga member',
  'Clinic Billing Mix': 'Hati ng singil ng clinic',
  'Appointment Activity': 'Takbo ng appointment',
  'Laundry Collections Today': 'Kita sa labada ngayon',
  'Service & Supply Mix': 'Hati ng serbisyo at paninda',
  'Laundry Activity': 'Takbo ng labada',
  'Salon Collections Today': 'Kita ng salon ngayon',
  'Service & Retail Sales': 'Serbisyo at paninda',
  'Salon Activity': 'Nangyari sa salon',
  'Collected Today': 'Nakolekta ngayon',
  'Duvozoz Sales Mix': 'Hati ng benta ng Duvozoz',
  'Duvozoz Activity': 'Nangyari sa Duvozoz',
  'Open Matters': 'Mga bukas na kaso',
  'Case Status': 'Lagay ng mga kaso',
  'Firm Activity': 'Nangyari sa law firm',
};
