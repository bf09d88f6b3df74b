import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { resolveWorkspace, type WorkspaceSources } from './workspaceResolution';

const session = (role: KorvelSession['role']): KorvelSession => ({
  userId: 'u',
  businessId: 'B',
  branchId: 'X',
  role,
  businessVertical: 'retail',
  businessName: 'Sari ni Ana',
});
const elsewhere = {
  userId: 'u',
  businessId: 'B',
  branchId: 'Y',
  role: 'owner',
  businessVertical: 'cafe',
  selectedAt: '',
} as const;

const cases: [string, WorkspaceSources, string][] = [
  ['nothing known', { mode: 'auto', selected: null }, 'local-business main-branch retail loading'],
  [
    'an owner in the branch they chose',
    { mode: 'auto', session: session('owner'), selected: elsewhere },
    'B Y cafe',
  ],
  [
    'a display where it is paired',
    { mode: 'kitchen_display', session: session('cashier'), selected: elsewhere },
    'B X retail',
  ],
  [
    'staff of an installed edition',
    { mode: 'auto', session: session('cashier'), installed: 'salon', selected: elsewhere },
    'B X salon',
  ],
  [
    'its owner',
    { mode: 'auto', session: session('owner'), installed: 'salon', selected: elsewhere },
    'B Y salon',
  ],
];

test.each(cases)('%s', (_, sources, expected) => {
  const { businessId, branchId, vertical, loading } = resolveWorkspace(sources, () => undefined);
  expect([businessId, branchId, vertical.id, loading ? 'loading' : ''].join(' ').trim()).toBe(expected);
});

test.each([
  ['Kape ni Ana', 'Sari ni Ana', 'Kape ni Ana'],
  ['Korvel', 'Sari ni Ana', 'Sari ni Ana'],
  ['Korvel', 'Your Business', 'Korvel'],
])('profile "%s" and session "%s" are called %s', (profileName, sessionName, name) => {
  const sources = {
    mode: 'auto',
    session: { ...session('owner'), businessName: sessionName },
    selected: null,
  } as const;
  const profile = { businessId: 'B', businessName: profileName };
  expect(resolveWorkspace(sources, () => profile).businessName).toBe(name);
});
