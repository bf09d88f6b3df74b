/** The settings, section by section. */
export const settingsPhrases: Readonly<Record<string, string>> = {
  'Manage your store preferences and system settings': 'Ayusin ang tindahan at ang app',
  'All Settings': 'Lahat ng settings',
  'Unsaved changes': 'Hindi pa naka-save',
  'Changes saved': 'Naka-save na',
  'Build {number}': 'Build {number}',
  Smooth: 'Magaan',
  'Not available yet': 'Wala pa ito',

  // Sections
  'Store Profile': 'Profile ng tindahan',
  'Update your store information, logo, and contact details.':
    'Ayusin ang business info, logo, at contact details.',
  Display: 'Display',
  'Choose the premium background used throughout this business workspace.':
    'Piliin ang language at premium background ng workspace.',
  'Tax & Service Charge': 'Tax at service charge',
  'Set the tax percentage, inclusive or exclusive pricing, and service-charge rules.':
    'Ayusin ang tax, service charge, at order payment flow.',
  'Branches & POS Units': 'Mga branch at POS',
  'Manage branches, POS units and the cashier of this device.':
    'Lumipat o magdagdag ng branch, at tingnan ang cashier ng device.',
  'POS & Receipts': 'POS at resibo',
  'Configure printers, receipt fields, paper size, and checkout device behavior.':
    'Ayusin ang POS device, printer, at receipt settings.',
  'Discounts & Integrations': 'Discount at koneksyon',
  'Manage automatic discounts and connected sales or payment services.':
    'Ayusin ang sales connections at payment services.',
  'Data Setup & Import': 'Setup at import ng data',
  'Securely import products, inventory, customers, employees, and payroll for any module.':
    'Ligtas na mag-import ng products, customers, employees, at payroll.',
  'Updates & Notification': 'Update at notification',
  'Install app updates and manage notification preferences.':
    'Tingnan ang app updates at notification settings.',
  'Backup & Data': 'Backup at data',
  'Backup your data and restore when needed.': 'I-backup o i-restore ang business data.',
  'Backing up and restoring your data will be here.': 'Dito gagawin ang backup at restore ng data mo.',
  'Security & Data Reset': 'Seguridad at data reset',
  'Manage PIN security and reset all branch operational data.':
    'Ayusin ang PIN at i-reset ang data ng branch.',

  // Store profile
  'Receipt preview': 'Itsura ng resibo',
  'Show the whole receipt': 'Ipakita ang buong resibo',
  'Show less': 'Bawasan',
  'Receipt logo': 'Logo ng resibo',
  'Your store name as a logo, or a picture of your own.':
    'Pangalan ng tindahan bilang logo, o sarili mong picture.',
  'White Name on Black': 'Puting pangalan sa itim',
  'Bold Black Name': 'Makapal na itim na pangalan',
  'Upload a picture': 'Mag-upload ng picture',
  'Remove logo': 'Alisin ang logo',
  'The receipt shows this logo now.': 'Nasa resibo na ang logo na ito.',
  'Generated logo could not be saved. Try again.': 'Hindi na-save ang logo. Subukan ulit.',
  'Could not upload and apply the receipt logo.': 'Hindi na-upload ang logo ng resibo.',
  'Store information': 'Impormasyon ng tindahan',
  'Only this branch is called so.': 'Ito lang na branch ang may ganitong pangalan.',
  TIN: 'TIN',

  // Display
  'All screens and papers of this device': 'Lahat ng screen at papel ng device na ito',
  'Workspace Background': 'Background ng workspace',
  'Behind the screens of this branch': 'Sa likod ng mga screen ng branch na ito',
  'Pastel Gradients': 'Pastel na halo',
  'Solid Pastels': 'Pastel na isang kulay',
  'Use {label} background': 'Gamitin ang {label} na background',
  'Saved on this device for offline use.': 'Naka-save sa device para magamit offline.',

  English: 'English',
  Filipino: 'Filipino',

  // Taxes
  'Your business is': 'Ang negosyo mo ay',
  'VAT-registered': 'VAT-registered',
  'Non-VAT': 'Non-VAT',
  Exempt: 'Exempt',
  'Work out the tax of each sale': 'Kwentahin ang tax ng bawat benta',
  'Tax rate (%)': 'Tax (%)',
  'Name on the receipt': 'Pangalan sa resibo',
  'Your prices': 'Ang mga presyo mo',
  'Prices include it': 'Kasama na ang tax',
  'Added to the price': 'Idinadagdag pa',
  'Tax the service charge, too': 'Lagyan din ng tax ang service charge',
  'Show the tax on the receipt': 'Ipakita ang tax sa resibo',
  'VAT registration number': 'VAT registration number',
  'Enter a rate from 0 to 100.': 'Ilagay ang 0 hanggang 100.',
  'Enter a rate from 0 to 30.': 'Ilagay ang 0 hanggang 30.',
  'Service charge': 'Service charge',
  'Add a service charge': 'Maglagay ng service charge',
  'Service charge (%)': 'Service charge (%)',
  'Who pays it': 'Sino ang magbabayad nito',
  'All orders': 'Lahat ng order',
  'Give it a line of its own on the receipt': 'Bigyan ng sariling linya sa resibo',
  'Without one, the subtotal holds it and says so.': 'Kung wala, kasama ito sa subtotal at nakasulat doon.',
  'Guests pay': 'Kailan nagbabayad',
  'The till starts with this; a cashier can choose the other for one order.':
    'Ito ang simula sa POS; puwedeng palitan ng cashier sa isang order.',
  'Pay when ordering': 'Bayad pag-order',
  'Pay at the end': 'Bayad sa huli',

  // Receipts
  'Paper and printer': 'Papel at printer',
  'Print and open drawer': 'Mag-print at buksan ang drawer',
  'Set up printers': 'Ayusin ang printer',
  'Save receipt changes before sending a test print.': 'I-save muna ang resibo bago mag-test print.',
  'Test print sent.': 'Naipadala ang test print.',
  'Receipt printed, drawer opened.': 'Na-print ang resibo, bukas ang drawer.',
  'Check printer connection': 'Tingnan ang koneksyon ng printer',
  Texts: 'Mga sulat',
  'Receipt title': 'Pamagat ng resibo',
  'Letters before the receipt number': 'Letra bago ang numero ng resibo',
  'Footer message': 'Mensahe sa baba',
  'Return policy': 'Patakaran sa pagsauli',
  'Items may be exchanged within 7 days with this receipt.':
    'Puwedeng magpalit sa loob ng 7 araw dala ang resibong ito.',
  'Terminal or permit number': 'Numero ng terminal o permit',
  'Of this device alone.': 'Sa device na ito lang.',
  'Add a link': 'Magdagdag ng link',
  'A receipt can contain up to six QR links.': 'Hanggang anim na QR link lang sa isang resibo.',
  'Customers scan these codes from the receipt: your page, your shop, a map.':
    'Iniiscan ito ng customer sa resibo: page mo, tindahan mo, o mapa.',
  'Text above the code': 'Sulat sa taas ng code',
  Link: 'Link',
  'facebook.com/…': 'facebook.com/…',
  'Remove this link': 'Alisin ang link na ito',
  'Order and looks': 'Ayos at itsura',
  'Which part of the receipt comes first, how large its letters are, and more.':
    'Alin ang mauuna sa resibo, gaano kalaki ang letra, at iba pa.',
  'Design the receipt': 'Idisenyo ang resibo',
  'Remove header and footer': 'Alisin ang header at footer',
  'Restore header and footer': 'Ibalik ang header at footer',
  'Business header': 'Header ng negosyo',
  'Sale details': 'Detalye ng benta',
  Footer: 'Footer',
  'Complete Receipt Header': 'Buong header',
  'Store Name': 'Pangalan ng tindahan',
  'Branch Name': 'Pangalan ng branch',
  'VAT Number': 'VAT number',
  'Permit Number': 'Permit number',
  'Receipt Title': 'Pamagat ng resibo',
  'Receipt Number': 'Numero ng resibo',
  'Transaction Number': 'Numero ng transaksyon',
  'Item Name': 'Pangalan ng item',
  'Product SKU': 'SKU ng produkto',
  'Unit Price': 'Presyo ng isa',
  'Line Total': 'Total ng linya',
  'Transaction Search Barcode': 'Code para mahanap ang benta',
  'Preferred Link QR Codes': 'QR code ng mga link mo',
  'Complete Receipt Footer': 'Buong footer',
  'Return Policy': 'Patakaran sa pagsauli',
  'Footer Message': 'Mensahe sa baba',
  'Social Media': 'Social media',
  'Repeated Store Name': 'Pangalan ng tindahan ulit',
  'Powered by Zandoro': 'Powered by Zandoro',
  'When goods or ingredients do not suffice by the books':
    'Kapag kulang ang paninda o sangkap ayon sa listahan',
  'The manager enters the Owner PIN at the till.': 'Ilalagay ng manager ang Owner PIN sa POS.',
  'Nobody sells it': 'Walang magbebenta',
  'A manager may let it through': 'Puwedeng payagan ng manager',
  'Manager PIN': 'Manager PIN',
  'By the books, no {name} is left.': 'Ayon sa listahan, wala nang {name}.',
  'Set the Owner PIN in Settings before overriding ingredient availability.':
    'Maglagay muna ng Owner PIN sa Settings bago payagan ang kulang na sangkap.',

  Logo: 'Logo',
  Totals: 'Mga total',

  // Receipt designer
  'Receipt designer': 'Disenyo ng resibo',
  'Changes appear immediately and match thermal output.': 'Makikita agad ang bago, gaya ng ipi-print.',
  'Receipt sections': 'Mga bahagi ng resibo',
  'Store header & logo': 'Header at logo',
  'Receipt details': 'Detalye ng resibo',
  'Purchased items': 'Mga binili',
  'Visit Us QR codes': 'QR code ng mga link',
  'Scan to Find Transaction': 'Code para mahanap ang benta',
  'Move {name} up': 'Itaas ang {name}',
  'Move {name} down': 'Ibaba ang {name}',
  Left: 'Kaliwa',
  Centre: 'Gitna',
  Right: 'Kanan',
  Letters: 'Letra',
  Normal: 'Karaniwan',
  Tall: 'Mataas',
  Bold: 'Makapal',
  Underlined: 'May salungguhit',
  'Space around it': 'Espasyo sa paligid',
  Tight: 'Dikit',
  Roomy: 'Maluwag',
  'Whole receipt': 'Buong resibo',
  'Lines between the sections': 'Linya sa pagitan ng mga bahagi',
  'Size of the QR codes': 'Laki ng mga QR code',
  'Smaller QR codes': 'Paliitin ang QR code',
  'Larger QR codes': 'Palakihin ang QR code',

  // Branches
  Switch: 'Lumipat',
  'Switching…': 'Lumilipat…',
  Configure: 'Ayusin',
  'Configure {name}': 'Ayusin ang {name}',
  'Hide {name}': 'Itago ang {name}',
  'This branch could not be opened. Your current branch and local data were preserved.':
    'Hindi nabuksan ang branch. Ligtas ang branch at data mo ngayon.',
  'You are here': 'Nandito ka',
  'What it runs': 'Anong negosyo',
  Poblacion: 'Poblacion',
  'It begins without goods and sales. Your staff, roles and settings of the business hold there, too.':
    'Magsisimula ito nang walang paninda at benta. Pareho ang staff, roles at settings ng negosyo.',
  '{name} was added. Switch to it to begin there.': 'Naidagdag ang {name}. Lumipat doon para magsimula.',
  'Adding the branch failed.': 'Hindi naidagdag ang branch.',
  'Adding a branch requires an internet connection.': 'Kailangan ng internet para magdagdag ng branch.',
  'Branch creation timed out. Check your connection and try again.':
    'Ang tagal sumagot. Tingnan ang internet at subukan ulit.',
  'Branch creation returned an incomplete result.': 'Kulang ang sagot ng cloud. Subukan ulit.',
  'Only the workspace owner can add a branch.': 'May-ari lang ang puwedeng magdagdag ng branch.',
  'Selling price source': 'Pinagmumulan ng presyo',
  'Follow Main Branch': 'Sundin ang Main Branch',
  'Own branch pricing': 'Sariling presyo',
  'Main Branch · authoritative default selling prices': 'Main Branch · dito galing ang mga presyo',
  'This branch may keep its own selling prices.': 'May sariling presyo ang branch na ito.',
  'Prices automatically use the assigned Main Branch catalog.': 'Kusang sumusunod sa presyo ng Main Branch.',
  'Set the owner PIN while using the Main Branch in Settings › Security before changing branch pricing authority.':
    'Maglagay muna ng Owner PIN sa Main Branch, sa Settings › Seguridad, bago palitan ang presyo ng branch.',
  'Change the prices of this branch?': 'Palitan ang presyo ng branch na ito?',
  'Change prices': 'Palitan ang presyo',
  'Goods that both branches sell get the prices of the Main Branch now.':
    'Ang panindang pareho sa dalawa ay susunod na sa presyo ng Main Branch.',
  'Its present prices stay, and changes at the Main Branch no longer reach it.':
    'Mananatili ang presyo ngayon, at hindi na ito susunod sa Main Branch.',
  'Owner PIN of the Main Branch': 'Owner PIN ng Main Branch',
  'The Main Branch owner PIN is not configured.': 'Wala pang Owner PIN ang Main Branch.',
  'Incorrect Main Branch owner PIN.': 'Mali ang Owner PIN ng Main Branch.',
  '{name} now follows Main Branch pricing. Prices changed: {count}.':
    'Sinusunod na ng {name} ang presyo ng Main Branch. Napalitang presyo: {count}.',
  '{name} now uses its own pricing.': 'May sariling presyo na ang {name}.',
  'What its staff may see of other branches': 'Ano ang makikita ng staff nito sa ibang branch',
  'Nothing, unless you tick it. Their roles still decide which pages they open.':
    'Wala, maliban kung iche-check mo. Role pa rin ang magsasabi kung anong page ang mabubuksan.',
  'Workspace visibility could not be saved.': 'Hindi na-save kung ano ang makikita.',
  Transfers: 'Lipat ng stock',
  'Make it the Main Branch': 'Gawing Main Branch',
  'Make this the Main Branch?': 'Gawing Main Branch ito?',
  'Branches that follow the Main Branch get their prices from this one then.':
    'Dito na kukuha ng presyo ang mga branch na sumusunod sa Main Branch.',
  'Delete branch': 'Burahin ang branch',
  'Delete this branch?': 'Burahin ang branch na ito?',
  'Its staff and tills are let in no more; what they have yet to send still arrives. Historical records remain available in reports and audits.':
    'Hindi na makakapasok ang staff at mga POS nito; darating pa rin ang hindi pa nila naipapadala. Mananatili ang mga record sa reports.',
  'The cloud could not be asked. Connect to the internet and try again.':
    'Hindi maabot ang cloud. Kumonekta sa internet at subukan ulit.',
  'Switch to another branch before deleting this branch.': 'Lumipat muna sa ibang branch bago ito burahin.',
  'Assign another Main Branch before deleting this branch.':
    'Pumili muna ng ibang Main Branch bago ito burahin.',
  'This branch is no longer active.': 'Hindi na aktibo ang branch na ito.',
  'POS units': 'Mga POS',
  'Each device of a branch sells as a counter of its own, with its own drawer and receipt numbers. Naming counters is not available yet.':
    'Bawat device ng branch ay sariling counter, may sariling drawer at numero ng resibo. Wala pang pagpapangalan ng counter.',
  'POS Cashier': 'Cashier ng POS',
  'Shown in the POS footer and on receipts for this device.':
    'Nakikita sa POS at sa resibo ng device na ito.',
  'Change at the till': 'Palitan sa POS',

  // Discounts and connections
  'Large Discount Approval': 'Pahintulot sa malaking discount',
  'A cashier needs your PIN for a discount that is larger than this.':
    'Kailangan ng cashier ang PIN mo kapag mas malaki rito ang discount.',
  'Trigger by': 'Batayan',
  Peso: 'Piso',
  Either: 'Alinman',
  'Percentage threshold (%)': 'Hanggang ilang porsyento (%)',
  'Peso threshold (₱)': 'Hanggang ilang piso (₱)',
  'Require Owner PIN for large discounts': 'Humingi ng Owner PIN sa malaking discount',
  'Failed to save.': 'Hindi na-save.',
  'Third-party connections': 'Koneksyon sa iba',
  'Online payments gateway': 'Bayad online',
  'Maya payment processing': 'Bayad sa Maya',
  'GCash QR payments': 'Bayad sa GCash QR',
  'Coming Soon': 'Malapit na',

  // Setup workbook
  'Owner access required': 'Para sa may-ari lang',
  'Only the business owner can import a setup workbook.': 'May-ari lang ang puwedeng mag-import ng setup.',
  'One workbook for a start': 'Isang file para makapagsimula',
  'Fill in the template, or choose a file that you have: columns are known by their usual names. Leave SKU and barcode blank for automatic codes.':
    'Punan ang template, o pumili ng file na mayroon ka: kilala ang karaniwang pangalan ng column. Iwang blangko ang SKU at barcode para sa kusang code.',
  'Choose a filled workbook': 'Pumili ng napunang file',
  'Download template': 'I-download ang template',
  'Review before saving': 'Tingnan bago i-save',
  'Nothing in it could be read.': 'Walang nabasa rito.',
  'Products and stock': 'Paninda at stock',
  'Sheets that were not understood: {names}': 'Hindi nakilalang sheet: {names}',
  'Matching records are updated instead of duplicated.': 'Ina-update ang pareho, hindi dinodoble.',
  'Import into this branch': 'I-import sa branch na ito',
  'Import applied': 'Na-import na',

  // Setup that somebody else has prepared
  'Secure developer import': 'Ligtas na import mula sa iba',
  'Somebody else can prepare the workbook. They receive only an expiring one-time code; your password is never shared, and nothing is saved before you have approved it.':
    'Puwedeng iba ang maghanda ng file. Code lang na isang beses magagamit at nag-e-expire ang matatanggap nila; hindi ibinibigay ang password mo, at walang mase-save hangga’t hindi mo inaaprubahan.',
  'Choose allowed data': 'Piliin ang papayagang datos',
  'Create 60-minute one-time grant': 'Gumawa ng code na pang-60 minuto',
  'Creating secure code…': 'Ginagawa ang code…',
  'SHOW ONCE · ONE WORKBOOK ONLY': 'ISANG BESES IPAPAKITA · ISANG FILE LANG',
  'Share securely': 'Ibahagi nang ligtas',
  'Secure Korvel setup-import grant': 'Ligtas na code para sa setup ng Korvel',
  'Expires: {time}': 'Hanggang: {time}',
  'This code is one-time use. Do not share the owner password.':
    'Isang beses lang magagamit ang code na ito. Huwag ibigay ang password ng may-ari.',
  'Copied. Paste it into a message to whoever prepares the data.':
    'Nakopya na. I-paste sa mensahe para sa maghahanda ng datos.',
  'One-time grant created. It expires in 60 minutes and becomes unusable after one workbook is staged.':
    'May code na. Mag-e-expire ito sa loob ng 60 minuto at hindi na magagamit pagkatapos ng isang file.',
  'No import is written without owner approval.': 'Walang mai-import nang walang pahintulot ng may-ari.',
  '{count} import batch needs your decision.': '{count} import ang naghihintay ng pasya mo.',
  '{count} import batches need your decision.': '{count} import ang naghihintay ng pasya mo.',
  'Staged workbooks will appear here with row totals and validation results.':
    'Lalabas dito ang mga ipinadalang file, kasama ang bilang ng laman.',
  'Needs owner approval': 'Kailangan ng pahintulot',
  'Not finished': 'Hindi pa tapos',
  Imported: 'Na-import',
  'No rows': 'Walang laman',
  'Review & approve': 'Tingnan at aprubahan',
  'Continue the import': 'Ituloy ang import',
  'Applying…': 'Ini-import…',
  'Reject this import?': 'Tanggihan ang import na ito?',
  'No staged rows will be written.': 'Walang isusulat mula rito.',
  'Import rejected. No business data was changed.':
    'Tinanggihan ang import. Walang nabago sa datos ng negosyo.',
  'Import applied. Products, stock, customers, and employee/payroll setup are now available.':
    'Na-import na. Nandito na ang mga paninda, stock, customer, at setup ng empleyado at sahod.',
  'Approve reviewed import?': 'Aprubahan ang import?',
  'Approve & import': 'Aprubahan at i-import',
  'This writes the validated rows to this branch. Matching records are updated instead of duplicated.':
    'Isusulat ito sa branch na ito. Ina-update ang pareho, hindi dinodoble.',
  '{changed} changed · {added} new · {same} stay as they are':
    '{changed} mababago · {added} bago · {same} mananatili',
  'Show more ({count})': 'Ipakita pa ({count})',
  'As it is': 'Walang bago',
  'Stock tracking': 'Pagbilang ng stock',
  'Low-stock level': 'Antas ng paubos na stock',
  'Connect to the internet once to use secure developer import.':
    'Kumonekta muna sa internet para magamit ang import mula sa iba.',
  'Another of your devices is writing this import.': 'Isinusulat ito ngayon ng isa mo pang device.',
  'This import was decided already.': 'Napagpasyahan na ang import na ito.',
  'This import is no longer there.': 'Wala na ang import na ito.',
  'This import belongs to another branch.': 'Para sa ibang branch ang import na ito.',
  'This code is wrong or has expired. Ask the owner for a new one.':
    'Mali o expired na ang code. Humingi ng bago sa may-ari.',
  'This code has been used already. Ask the owner for a new one.':
    'Nagamit na ang code na ito. Humingi ng bago sa may-ari.',
  'Too many wrong codes. Try again in an hour.':
    'Masyadong maraming maling code. Subukan ulit pagkalipas ng isang oras.',
  'Send up to 5,000 rows at a time.': 'Hanggang 5,000 row lang bawat padala.',
  'Log in again to use this import.': 'Mag-log in ulit para magamit ang import na ito.',
  'Secure setup import is unavailable.': 'Hindi magamit ngayon ang import na ito.',
  'Send a prepared setup': 'Magpadala ng inihandang setup',
  'Type the one-time code that the owner of the shop has given you.':
    'I-type ang code na ibinigay sa iyo ng may-ari ng tindahan.',
  'One-time code': 'Code',
  'For {business}, {branch}': 'Para sa {business}, {branch}',
  'The owner takes: {names}': 'Tinatanggap ng may-ari: {names}',
  'is not sent': 'hindi ipapadala',
  'Choose another workbook': 'Pumili ng ibang file',
  'Send for approval': 'Ipadala para maaprubahan',
  'Sent for approval': 'Naipadala na',
  'The owner of {business} now sees what it would change, and decides.':
    'Makikita na ng may-ari ng {business} kung ano ang mababago, at siya ang magpapasya.',
  'The code is used up. For another workbook, ask for a new one.':
    'Nagamit na ang code. Humingi ng bago para sa ibang file.',
  'Connect to the internet first: the cloud has to agree before anything is deleted for good.':
    'Kumonekta muna sa internet: kailangang pumayag ang cloud bago may tuluyang burahin.',

  // Updates
  'App Version': 'Bersyon ng app',
  Installed: 'Naka-install',
  'App Updates': 'Update ng app',
  'Updates come by themselves when you open the page anew.':
    'Kusang dumarating ang update pagbukas ulit ng page.',
  'Last checked: {time}': 'Huling tingin: {time}',
  'Last checked: Never': 'Huling tingin: wala pa',
  'Update Ready': 'May update',
  'Manual Update Check': 'Tingnan kung may update',
  'You’re up to date.': 'Pinakabago na ito.',
  'Cannot check updates while offline.': 'Hindi matingnan ang update habang offline.',
  'Update channel is not configured yet.': 'Wala pang pinagkukunan ng update.',
  'Couldn’t check for updates. Please try again.': 'Hindi matingnan ang update. Subukan ulit.',
  Required: 'Kailangan',
  'See More ({count})': 'Tingnan pa ({count})',
  'See Less': 'Bawasan',
  'Install Update Manually': 'I-install ang update',
  'Retry Automatic Update': 'Subukan ulit ang update',
  'Preparing Update…': 'Inihahanda ang update…',
  'Update not installed': 'Hindi na-install ang update',
  'Korvel could not prepare the update. Check the message below, then retry.':
    'Hindi naihanda ang update. Basahin ang mensahe sa baba, tapos subukan ulit.',
  'Android only asks for the required final Update confirmation; your account and offline data stay in place.':
    'Isang beses lang magtatanong ang Android; ligtas ang account at data mo.',
  "What's New": 'Ano ang bago',

  'Opens and works without a network, and syncs by itself once there is one.':
    'Gumagana kahit walang internet, at kusang nagsi-sync kapag mayroon na.',
  'In English and Filipino.': 'Sa English at Filipino.',

  // Security
  'It opens what only you may do: the way back from Cashier View, past hours, voids. It holds on every till of this branch.':
    'Binubuksan nito ang para sa iyo lang: pagbalik mula Cashier View, nakaraang oras, void. Gumagana sa lahat ng POS ng branch.',
  'Reset PIN': 'Reset PIN',
  'Asked for before goods or a whole branch are deleted for good. It is another one than your Owner PIN, and holds on this device.':
    'Hinihingi bago burahin nang tuluyan ang paninda o buong branch. Iba ito sa Owner PIN, at para sa device na ito.',
  'PIN set': 'May PIN na',
  'No PIN yet': 'Wala pang PIN',
  'Remove PIN': 'Alisin ang PIN',
  'Present PIN': 'PIN ngayon',
  'Enter the present PIN.': 'Ilagay ang PIN ngayon.',
  "Forgotten? Your account's password will do.": 'Nakalimutan? Puwede ang password ng account mo.',
  'This is neither the present PIN nor your password.': 'Hindi ito ang PIN ngayon o ang password mo.',
  'Void PIN saved.': 'Na-save ang Owner PIN.',
  'Void PIN removed.': 'Naalis ang Owner PIN.',
  'Inventory reset PIN saved.': 'Na-save ang Reset PIN.',
  'Inventory reset PIN removed.': 'Naalis ang Reset PIN.',
  'Failed to remove PIN.': 'Hindi naalis ang PIN.',
  'Remove the Owner PIN?': 'Alisin ang Owner PIN?',
  'Remove the Reset PIN?': 'Alisin ang Reset PIN?',
  'Voids, refunds and large discounts then need nobody but the cashier.':
    'Ang cashier na lang ang kailangan sa void, refund at malaking discount.',
  'Nobody can delete all goods, or reset the branch, without one.':
    'Kung wala nito, walang makakabura ng lahat ng paninda o makaka-reset ng branch.',
  'Asks for the Owner PIN': 'Humihingi ng Owner PIN',
  'Your business opens on this device alone': 'Sa device na ito lang nabubuksan ang negosyo mo',
  'If it is lost, no backup opens on another one. Add an email and a password first: they bring everything back.':
    'Kapag nawala ito, walang backup na mabubuksan sa iba. Maglagay muna ng email at password: maibabalik nila ang lahat.',
  'Open a branch before setting its Void PIN.': 'Magbukas muna ng branch bago maglagay ng PIN nito.',
  'For this device. Set it on each till where it shall be otherwise.':
    'Para sa device na ito. Ayusin sa bawat POS kung iba ang gusto mo roon.',
  'Nobody is asked while there is no Owner PIN.': 'Walang tatanungin habang walang Owner PIN.',
  'The owner has not allowed it.': 'Hindi ito pinayagan ng may-ari.',
  'Blind remittance': 'Blind remittance',
  'Cashiers count without seeing the expected cash':
    'Nagbibilang ang cashier nang hindi nakikita ang dapat na cash',
  'In all branches: the cash screen shows dots in place of its amounts.':
    'Sa lahat ng branch: tuldok ang makikita sa halip na halaga.',
  'Voids and wrong PINs on this device': 'Void at maling PIN sa device na ito',
  'Nobody has voided a sale, or tried a wrong PIN for it three times.':
    'Wala pang nag-void, o nagkamali ng PIN nang tatlong beses.',
  '{count} wrong PINs': '{count} maling PIN',
  'Voided since': 'Na-void na',
  'Practice shop': 'Tindahang pang-ensayo',
  'A shop with sample goods, in which you and your staff can try everything. Nothing of it counts, and nothing leaves this device.':
    'Tindahang may sample na paninda para subukan ninyo ang lahat. Walang bilang ito, at hindi lalabas sa device.',
  'You are practising. Nothing here counts, and nothing leaves this device.':
    'Nag-eensayo ka. Walang bilang ang lahat dito, at hindi lalabas sa device.',
  'Open the practice shop': 'Buksan ang pang-ensayo',
  'Back to your shop': 'Bumalik sa tindahan mo',
  'Remove Samples': 'Alisin ang sample',
  'Remove sample data?': 'Alisin ang sample data?',
  'Only the practice shop is removed. Your real products, customers, sales and settings remain.':
    'Ang pang-ensayo lang ang maaalis. Mananatili ang tunay mong paninda, customer, benta at settings.',
  'Sample data could not be created.': 'Hindi nagawa ang sample data.',
  'Reset this branch': 'I-reset ang branch na ito',
  'Reset this branch?': 'I-reset ang branch na ito?',
  'Reset branch data': 'I-reset ang data ng branch',
  'Deletes sales, stock, cash, customers and orders of this branch for good, on every device. Settings, staff and other branches stay.':
    'Buburahin nang tuluyan ang benta, stock, cash, customer at order ng branch, sa lahat ng device. Mananatili ang settings, staff at ibang branch.',
  'Create a Reset PIN above before resetting branch data.':
    'Gumawa muna ng Reset PIN sa itaas bago mag-reset.',
  'Only the business owner can reset branch data.': 'May-ari lang ang puwedeng mag-reset ng branch.',
  'Incorrect Reset PIN. Reset cancelled.': 'Mali ang Reset PIN. Hindi itinuloy.',
  'Incorrect Owner PIN. Reset cancelled.': 'Mali ang Owner PIN. Hindi itinuloy.',
  'The cloud does not know this Owner PIN yet. Wait until your updates are sent, then try again.':
    'Hindi pa alam ng cloud ang Owner PIN na ito. Hintaying maipadala ang updates, tapos subukan ulit.',
  'Connect once to reset this branch safely on every device.':
    'Kumonekta muna para ma-reset ang branch sa lahat ng device.',
  'The branch reset could not be completed.': 'Hindi natapos ang reset ng branch.',
  'Reset failed. Try again.': 'Hindi na-reset. Subukan ulit.',
  'This cannot be undone.': 'Hindi na ito mababawi.',
  'Delete everything': 'Burahin lahat',
  'Enter the Reset PIN.': 'Ilagay ang Reset PIN.',
  'Verifying owner access…': 'Tinitingnan kung may-ari…',
  '1 of 3 · Resetting and verifying cloud records…': '1 sa 3 · Nililinis ang cloud…',
  '2 of 3 · Clearing and verifying this main device…': '2 sa 3 · Nililinis ang device na ito…',
  '3 of 3 · Notifying connected order takers and displays…': '3 sa 3 · Sinasabihan ang ibang device…',
  'Verified clean · {count} cloud records removed · online linked devices notified now':
    'Malinis na · {count} record ang naalis sa cloud · nasabihan na ang mga naka-online na device',
  'Verified clean · {count} cloud records removed · linked devices will clear automatically on reconnect':
    'Malinis na · {count} record ang naalis sa cloud · kusang maglilinis ang ibang device pag nakakonekta ulit',
  'Generated business logo saved': 'Na-save ang ginawang logo ng negosyo',
  'Receipt logo uploaded and applied': 'Nilagyan ng logo ang resibo',
  'Receipt logo removed': 'Inalis ang logo ng resibo',
  'Document settings changed': 'Binago ang ayos ng mga dokumento',
  'Blind remittance disabled': 'Isinara ang blind remittance',
  'Blind remittance enabled': 'Binuksan ang blind remittance',
  'Branch pricing authority changed': 'Binago kung saan sumusunod ang presyo ng branch',
  'Branch added': 'May bagong branch',
  'Main Branch changed': 'Nagbago ang main branch',
  'Prepared setup imported': 'Na-import ang inihandang setup',
  'Prepared setup refused': 'Tinanggihan ang inihandang setup',
  'Branch data reset': 'Na-reset ang datos ng branch',
  'Business profile changed': 'Binago ang profile ng negosyo',
  'Large-discount threshold changed': 'Binago kung kailan malaki ang discount',
  'Branch deleted': 'Binurang branch',
  'Backup & Restore': 'Backup at restore',
  'Utang limit': 'Limit ng utang',
  'All records of the branch': 'Lahat ng record ng branch',
  'No visible field changes': 'Walang nakikitang nagbago',
  'Previous profile settings': 'Dating profile',
  'Receipt texts changed': 'Binago ang mga text sa resibo',
  'Cloud sign-in required; local changes remain queued safely.':
    'Kailangang mag-login sa cloud; ligtas na nakapila ang mga pagbabago.',
  'Saved updates will continue syncing after backup': 'Itutuloy ang sync pagkatapos ng backup',
  'Checking saved sales and cashbox updates': 'Chine-check ang mga benta at kaha',
  'Sales and cashbox updates are synchronized': 'Na-sync na ang mga benta at kaha',
  Remittances: 'Mga remittance',
};
