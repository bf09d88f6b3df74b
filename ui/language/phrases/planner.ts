/** The personal planner and the family's page of apps. */
export const plannerPhrases: Readonly<Record<string, string>> = {
  'Mirevo & Debt Planner': 'Mirevo & Debt Planner',
  'Mirevo & Debt Planner logo': 'Logo ng Mirevo & Debt Planner',
  'Your entries are kept only while the planner is open. When you close it or open the business app, it forgets them and begins again with its examples.':
    'Nandito lang ang mga inilagay mo habang bukas ang planner. Kapag isinara mo ito o binuksan ang app ng negosyo, mabubura ang mga ito at babalik ang mga halimbawa.',
  'The file was not made.': 'Hindi nagawa ang file.',
  'Please wait…': 'Sandali lang…',

  // Home
  Voice: 'Boses',
  'Receipt scans used': 'Na-scan na resibo',
  'Voice entries used': 'Nailagay sa boses',
  'Review queue': 'Titingnan pa',
  'Projected Ending Balance': 'Inaasahang matitira',
  'Starting Cash + Income - Expenses - Debt Payments': 'Panimulang pera + Kita - Gastos - Bayad sa utang',
  'Current cash': 'Perang hawak',
  'Monthly income': 'Kita sa buwan',
  'Total expenses': 'Kabuuang gastos',
  'Debt payments': 'Bayad sa utang',
  'Cash Remaining': 'Natitirang pera',
  'Debt-free progress': 'Utang na bayad',
  'Goal progress': 'Naipon sa goals',
  'Upcoming payments': 'Mga susunod na bayad',
  planned: 'nakaplano',
  pending: 'hinihintay',
  '{loan} due': 'Bayad sa {loan}',

  // Accounts
  Accounts: 'Mga account',
  Wallet: 'Wallet',
  'No bank API sync in V1. Manual balance tracking is ready for cash, wallets, banks, and custom accounts.':
    'Hindi pa nakakonekta sa bangko. Ikaw ang maglalagay ng balanse ng cash, wallet, bangko, at iba pang account.',
  '{type} · opening {balance}': '{type} · panimula {balance}',
  'Current balance': 'Balanse ngayon',
  Bank: 'Bangko',
  'Add manual account': 'Magdagdag ng account',
  'Import-ready': 'Handa sa import',
  'CSV import, screenshot import, and copy-paste transaction import have placeholders in the review queue flow.':
    'May nakalaang lugar sa mga titingnan pa para sa import mula sa CSV, screenshot, at copy-paste.',
  'Give the account a name.': 'Pangalanan ang account.',
  'Write the amount like 350 or 1,250.50.': 'Isulat ang halaga nang ganito: 350 o 1,250.50.',

  // Adding and reviewing
  'Transaction added locally.': 'Naidagdag dito sa device.',
  'Add transaction': 'Magdagdag ng transaksyon',
  'Manual entry': 'Ilagay nang mano-mano',
  'Description or voice transcript': 'Detalye o sinabi mo',
  'Mock voice parser': 'Pagbasa ng sinabi (subok)',
  'Type: {type} · Category: {category} · Account: {account}':
    'Uri: {type} · Kategorya: {category} · Account: {account}',
  Income: 'Kita',
  income: 'kita',
  expense: 'gastos',
  'loan payment': 'bayad sa utang',
  'not mentioned': 'hindi nabanggit',
  'Save parsed transaction': 'I-save ang nabasa',
  'Duplicate warning': 'Babala sa doble',
  'Duplicate detection compares amount, date, and category before imported or generated items are confirmed.':
    'Ikinukumpara ang halaga, petsa, at kategorya bago kumpirmahin ang mga na-import o nabasa.',
  'Review transactions': 'Tingnan ang mga transaksyon',
  'OCR receipt results, voice-generated transactions, imported rows, uncategorized items, and possible duplicates land here before saving.':
    'Dito muna napupunta ang mga nabasa sa resibo, sinabi, na-import, walang kategorya, at posibleng doble bago i-save.',
  'Write the date like 2026-06-05.': 'Isulat ang petsa nang ganito: 2026-06-05.',
  'Nothing to review': 'Walang titingnan',
  'New OCR, voice, and import results will appear here.':
    'Lalabas dito ang mga bagong nabasa sa resibo, sinabi, at na-import.',
  'Possible duplicate detected. Confirm only if this is a separate transaction.':
    'Baka doble ito. Kumpirmahin lang kung hiwalay na transaksyon.',
  'Receipt expiry': 'Hanggang kailan ang resibo',
  'Image expires {date}; extracted data stays in app.':
    'Hanggang {date} ang larawan; mananatili sa app ang nabasa rito.',
  'Users should export or download receipt images before the 3-month retention date.':
    'I-download ang larawan ng mga resibo bago matapos ang 3 buwan.',

  // Planner and reports
  Planner: 'Planner',
  'Cash flow forecast': 'Tantiya ng pasok at labas ng pera',
  'Projected Ending Balance = Starting Cash + Income - Expenses - Debt Payments':
    'Inaasahang matitira = Panimulang pera + Kita - Gastos - Bayad sa utang',
  'Low cash warning: review upcoming bills.': 'Kaunti na ang pera: tingnan ang mga susunod na bayarin.',
  'Cash flow is above the current warning threshold.': 'Sapat pa ang pera.',
  Debts: 'Utang',
  Remains: 'Matitira',
  Budgets: 'Mga budget',
  'Family Support': 'Suporta sa pamilya',
  'Loan Payment': 'Bayad sa utang',
  Shopping: 'Pamimili',
  Business: 'Negosyo',
  'Emergency fund': 'Pondo sa emergency',
  'Car maintenance fund': 'Pondo sa kotse',
  '{spent} of {budget}': '{spent} sa {budget}',
  'Custom month start date is schema-ready.': 'Sa unang araw ng buwan nagsisimula ang budget.',
  'Loans and debt payoff': 'Mga utang at pagbabayad',
  '{lender} · due {date}': '{lender} · bayaran sa {date}',
  'Mark payment as paid': 'Markahang bayad na',
  'Snowball and avalanche planner summaries are ready; early payoff simulation is a placeholder for the next phase.':
    'Handa na ang buod ng snowball at avalanche; sa susunod pa ang pagtantiya ng maagang pagbabayad.',
  'Goals and sinking funds': 'Mga goal at ipon',
  'Subscription tracker': 'Mga subscription',
  'Bills {date} · reminder on': 'Singil sa {date} · may paalala',
  'Bills {date} · reminder off': 'Singil sa {date} · walang paalala',
  'Scenario planner': 'Paano kung…',
  'Simulation placeholders: income increase, early loan payoff, lower spending, and add new bill.':
    'Susunod pa: mas malaking kita, maagang pagbabayad ng utang, mas kaunting gastos, at bagong bayarin.',
  'Income vs expenses': 'Kita at gastos',
  'Income {income} · Outflow {outflow}': 'Kita {income} · Labas {outflow}',
  'Category spending': 'Gastos bawat kategorya',
  'Debt reduction chart': 'Pagbaba ng utang',
  '{share} paid': '{share} bayad na',
  'Account balance trend': 'Balanse ng mga account',
  'PDF export': 'I-export sa PDF',
  'CSV export': 'I-export sa CSV',

  // More
  Profile: 'Profile',
  Terms: 'Kondisyon',
  Privacy: 'Privacy',
  'Family role': 'Papel sa pamilya',
  'Theme and logo': 'Theme at logo',
  'Current brand': 'Gamit ngayon',
  '{theme} palette · logo pack can be changed independently.':
    'Mga kulay ng {theme} · hiwalay na mapapalitan ang logo.',
  'App palettes': 'Mga kulay ng app',
  'Logo pack icons': 'Mga logo',
  'Data export': 'Pag-export ng data',
  'Your transactions as a file': 'Ang mga transaksyon mo bilang file',
  'Keep them before the planner forgets them: CSV for a spreadsheet, PDF to read and print.':
    'I-save ang mga ito bago mabura sa planner: CSV para sa spreadsheet, PDF para basahin at i-print.',
  'Account deletion': 'Pagbura ng account',
  'Delete your login': 'Burahin ang login mo',
  'The planner sends nothing you enter to a server. If you created a login, ask us to delete it: write from its email address, so that nobody else can.':
    'Walang ipinapadala ang planner sa server. Kung gumawa ka ng login, hilingin sa amin na burahin ito: sumulat mula sa email nito, para walang ibang makagawa nito.',
  'Request deletion': 'Hilinging burahin',
  'No mail program opened': 'Walang nagbukas na email app',
  'Write to {address}.': 'Sumulat sa {address}.',

  // Logging in
  Login: 'Mag-log in',
  'Logged in': 'Naka-log in ka na',
  Signup: 'Gumawa ng account',
  'Account created': 'Nagawa na ang account',
  'Confirm it with the link that was sent to {email}.': 'Kumpirmahin ito sa link na ipinadala sa {email}.',
  'Forgot password': 'Nakalimutan ang password',
  'Send reset email': 'Ipadala ang reset email',
  'Reset requested': 'Hiniling na ang reset',
  'Password changed': 'Napalitan na ang password',
  'Save new password': 'I-save ang bagong password',

  // The family's apps
  Apps: 'Mga app',
  'One APK with seven isolated business systems.': 'Isang APK na may pitong hiwalay na sistema ng negosyo.',
  'Download or open Zandoro apps. Each app is standalone with its own login.':
    'I-download o buksan ang mga app ng Zandoro. May sariling login ang bawat isa.',
  'One offline-first APK and PWA for retail, cafes, restaurants, hardware, fitness, clinic administration, and laundry services.':
    'Isang APK at PWA na gumagana kahit offline, para sa tindahan, cafe, restaurant, hardware, fitness, klinika, at laundry.',
  'Cafe POS, recipes, modifiers, queue, and parked orders.':
    'POS ng cafe, mga recipe, modifier, pila, at naka-hold na order.',
  'Restaurant tables, kitchen tickets, open bills, and split settlement.':
    'Mga mesa, ticket sa kusina, bukas na bill, at hati-hating bayad.',
  'Fractional units, quotations, deliveries, serials, and warranties.':
    'Tingi-tinging sukat, quotation, delivery, serial, at warranty.',
  'Memberships, packages, classes, check-ins, and merchandise.':
    'Membership, package, klase, check-in, at paninda.',
  'Administrative patients, appointments, queue, services, and billing.':
    'Talaan ng pasyente, appointment, pila, serbisyo, at singil.',
  'Laundry tickets, wash stages, pickup/delivery, supplies, deposits, and loyalty QR passes.':
    'Ticket ng laundry, yugto ng labada, pickup/delivery, supplies, deposito, at loyalty QR pass.',
  'Create account': 'Gumawa ng account',
  'Works offline': 'Gumagana offline',
  'Seven business systems': 'Pitong sistema ng negosyo',
  Salary: 'Sahod',
  'Coming soon': 'Malapit na',
  'Download Main POS APK': 'I-download ang Main POS APK',
  'Download Android APK': 'I-download ang Android APK',
  'Download Order Taker APK': 'I-download ang Order Taker APK',
  'Install KDS PWA': 'I-install ang KDS PWA',
  'Open Web App / PWA': 'Buksan ang Web App / PWA',
  'View App Details': 'Tingnan ang detalye ng app',
  'Hide App Details': 'Itago ang detalye ng app',
  'Android only for the APK. Enable “Install unknown apps” if prompted.':
    'Pang-Android lang ang APK. Payagan ang “Install unknown apps” kung itanong.',
  Version: 'Bersyon',
  'Build number': 'Numero ng build',
  'Build type': 'Uri ng build',
  'File size': 'Laki ng file',
  Package: 'Package',
  'SHA-1': 'SHA-1',
  'Google Android OAuth verification': 'Beripikasyon ng Google Android OAuth',
  'Latest updates': 'Mga bago',
  'Install instructions': 'Paano i-install',
  'Open the file on your Android device': 'Buksan ang file sa Android device mo',
  'Allow install from unknown apps if prompted': 'Payagan ang install mula sa unknown apps kung itanong',
  'Open your selected business module and sign in': 'Buksan ang napiling sistema ng negosyo at mag-log in',
  'Unable to open link': 'Hindi mabuksan ang link',
  'Could not open the link. Please try again or copy it manually.':
    'Hindi nabuksan ang link. Subukan ulit o kopyahin ito.',
  'Download not available': 'Wala pang download',
  'The APK download link is not configured yet.': 'Wala pang link para i-download ang APK.',
  'Web app coming soon': 'Malapit na ang web app',
  "The web app / PWA link isn't published yet.": 'Wala pang link ang web app / PWA.',
  'Minimal M.': 'Simpleng M.',
  'MV monogram': 'Monogram na MV',
  'Peso icon': 'Icon na piso',
  'Planner icon': 'Icon na planner',
  'Piggy icon': 'Icon na alkansya',
  'Leaf/growth icon': 'Icon na dahon',
  'Custom initials': 'Sariling initials',
  'Professional wordmark': 'Pormal na pangalan',
  'Planner wordmark': 'Pangalan ng planner',
};
