import { getShellForm, type ShellSurroundings } from './shellForm';

const tablet: ShellSurroundings = {
  width: 1180,
  path: '/korvel/inventory',
  deviceMode: 'auto',
  signedIn: true,
  collapsed: null,
  preferCompactSidebar: false,
  menuOverlay: false,
};

test.each<[string, Partial<ShellSurroundings>, string]>([
  ['a phone', { width: 759, menuOverlay: true }, 'drawer'],
  ['a tablet held upright', { width: 820, collapsed: false }, 'rail'],
  ['the same with its menu called', { width: 820, menuOverlay: true }, 'floating'],
  ['a tablet on its side', {}, 'expanded'],
  ['the same for a till', { preferCompactSidebar: true }, 'rail'],
  ['the same where the user has decided', { preferCompactSidebar: true, collapsed: false }, 'expanded'],
  ['nobody signed in', { signedIn: false }, 'none'],
  ['an order taker', { deviceMode: 'order_taker' }, 'none'],
])('%s has its menu', (_, surroundings, menu) => {
  expect(getShellForm({ ...tablet, ...surroundings }).menu).toBe(menu);
});

test.each([
  ['order_taker', false],
  ['customer_queue_display', true],
  ['kitchen_display', true],
  ['companion', false],
] as const)('a %s shows banners and support only to its own staff', (deviceMode, noExtras) => {
  expect(getShellForm({ ...tablet, deviceMode }).noExtras).toBe(noExtras);
});
