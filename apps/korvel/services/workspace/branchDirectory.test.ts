/*
 * Checks how cloud rows are merged with the branches a device holds, for the branch list and for
 * the transfer list. The fixtures differ in every field that matters, "Cloud" against "Own" names
 * for one, so each expectation shows which side a value came from. The time of a name decides
 * which name wins.
 */
import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { type BranchRow, branchListFromCloud, transferListFromCloud } from './branchDirectory';

const row = (id: string, changes: Partial<BranchRow> = {}): BranchRow => ({
  id,
  branch_name: `Cloud ${id}`,
  is_primary: false,
  status: 'active',
  business_vertical: 'Coffee shop',
  updated_at: '2026-01-05T08:00:00+00:00',
  ...changes,
});
const local = (id: string, nameUpdatedAt: string): BranchRecord => ({
  id,
  branchName: `Own ${id}`,
  isPrimary: true,
  status: 'active',
  businessVertical: 'retail',
  activeUserCount: 9,
  nameUpdatedAt,
});

test('the list names, counts and dates the active branches', () => {
  // 16:30 at +08:00 is 08:30 UTC, before 09:00, yet it sorts later as text. The test fails if
  // times are compared as strings.
  const activity = {
    users: [{ branch_id: 'a' }, { branch_id: 'a' }, { branch_id: null }],
    sessions: [
      { branch_id: 'a', last_active_at: '2026-01-05T09:00:00+00:00' },
      // The same day by the clock of Manila, but earlier than the one above.
      { branch_id: 'a', last_active_at: '2026-01-05T16:30:00+08:00' },
    ],
  };
  // One second newer than the row's 08:00:00, so the device's name wins. For 'b' the device's
  // 07:00 is older and the cloud's name stays.
  const known = { ...local('a', '2026-01-05T08:00:01.000Z'), terminals: 3 };
  const [a, b, ...rest] = branchListFromCloud(
    [row('a'), row('b'), row('c', { status: 'archived' })],
    activity,
    [known, local('b', '2026-01-05T07:00:00.000Z')],
  );
  expect(a).toMatchObject({
    branchName: 'Own a',
    businessVertical: 'cafe',
    activeUserCount: 2,
    lastActiveAt: '2026-01-05T09:00:00+00:00',
    terminals: 3,
  });
  expect(b).toMatchObject({ branchName: 'Cloud b', activeUserCount: 0, lastActiveAt: row('b').updated_at });
  expect(rest).toEqual([]);
});

test('transfer destinations keep every status and the newest name this device knows', () => {
  const rows = [row('a'), row('b', { status: 'archived' })];
  // Of the device's two names for 'a', 10:00 beats 09:00, and it also beats the row's 08:00.
  const [a, b] = transferListFromCloud(
    rows,
    [local('a', '2026-01-05T10:00:00.000Z')],
    [{ ...local('a', '2026-01-05T09:00:00.000Z'), branchName: 'Stale' }],
  );
  expect([a?.branchName, b?.branchName, b?.status]).toEqual(['Own a', 'Cloud b', 'archived']);
});
