type Pair = readonly [english: string, filipino: string];

/** Texts that are asked for by a key: they hold values, or their Filipino differs from that of the words alone. */
export const keyedTexts: Readonly<Record<string, Pair>> = {
  // Roles, and parts of the controls
  language: ['Language', 'Wika'],
  branch: ['Branch', 'Branch'],
  user_email: ['User email', 'Email ng user'],
  // The stock has a "System", too.
  system_role: ['System', 'Default'],
  permission_matrix: ['permissions', 'permissions'],
  permission_owner_note: ['The owner always has full access.', 'Laging bukas sa may-ari ang lahat.'],
  permission_owner_only: [
    'Only the owner can change permissions.',
    'Ang may-ari lang ang puwedeng magpalit ng permissions.',
  ],
  permission_tap_note: ['Tap a feature to turn it on or off.', 'I-tap ang feature para buksan o isara.'],
  // Parts of longer texts: "Use 09:05", "Add “GCash”", "1-20 of 45"
  use_time: ['Use', 'Gamitin ang'],
  add_option: ['Add', 'Idagdag ang'],
  count_of: ['of', 'sa'],
  matching_item: ['matching item', 'kaparehong item'],
  matching_items: ['matching items', 'kaparehong item'],
  save_permissions: ['Save permissions', 'I-save ang permissions'],

  // What somebody earns; the button of that name takes a payment
  staff_pay: ['Pay', 'Sahod'],
  // What a customer gets back; the button of that name changes something
  change_due: ['Change', 'Sukli'],
  // What was added to a stock, or taken from it
  stock_change: ['Change', 'Pagbabago'],
  // How sales were paid: in a small store the rest is utang, most of it
  paid_otherwise: ['Other', 'Utang at iba pa'],
  // A discount is haggled off; hours of that name were typed
  haggled_off: ['Manual', 'Tawad'],
  // The button voids; the list holds what was voided
  void_orders: ['Void', 'Na-void'],
  // A dish is in stock again, a rider can go
  rider_available: ['Mark available', 'Puwede na ulit'],
  // An order's draft waits for its payment; that of another paper is still being written
  draft_order: ['Draft', 'Hindi pa bayad'],
  // No button: it is open
  open_order: ['Open', 'Bukas pa'],

  // Signing in
  back_to_login: ['Back to login', 'Bumalik sa login'],
  enter_email: ['Enter your email address.', 'Ilagay ang email mo.'],
  enter_password: ['Enter your password.', 'Ilagay ang password mo.'],
  incorrect_login: ['Incorrect email or password.', 'Mali ang email o password.'],
  login_not_configured: [
    'Online login is not set up on this device.',
    'Hindi pa naka-set up ang online login sa device na ito.',
  ],
  login_activity: ['Login activity', 'Mga nag-login'],
  login_activity_subtitle: ['Who signed in, where, and when', 'Sino ang nag-login, saan, at kailan'],
  no_login_activity: ['No login activity yet.', 'Wala pang nag-login.'],
  login_activity_empty: [
    'Sign-ins on this device and its branches will show here.',
    'Dito makikita ang mga nag-login sa device na ito at sa mga branch.',
  ],

  // Choosing where to work
  choose_business_branch: ['Choose business and branch', 'Piliin ang negosyo at branch'],
  choose_business_branch_subtitle: [
    'Pick where you are working today.',
    'Piliin kung saan ka naka-duty ngayon.',
  ],
  loading_business_access: ['Loading your businesses…', 'Kinukuha ang mga negosyo mo…'],

  // The first tab; in a calendar "Today" is "Ngayon"

  // Screens to come
  opening_screen: ['Opening {name}', 'Binubuksan: {name}'],
  not_available_yet: ['{name}: not available yet', '{name}: hindi pa magagamit'],

  // Updates and installing
  update_will_install: [
    '{name} v{version} will update automatically',
    'Automatic na mag-a-update ang {name} sa v{version}',
  ],
  update_downloading: [
    '{name} update downloading automatically · {percent}%',
    'Dina-download na ang update ng {name} · {percent}%',
  ],
  update_verifying: ['{name} update is being verified automatically', 'Chine-check na ang update ng {name}'],
  update_installing: [
    'Installing automatically · Android may request protected confirmation',
    'Ini-install na · Baka magtanong muna ang Android',
  ],
  update_needs_attention: [
    'Automatic update needs attention · tap for details',
    'May problema sa update · i-tap para makita',
  ],
  update_ready: ['{name} v{version} is ready to install', 'Puwede nang i-install ang {name} v{version}'],
  update_needs_retry: ['Update needs retry: {message}', 'Subukan ulit ang update: {message}'],
  install_app: ['Install {name}', 'I-install ang {name}'],
};
