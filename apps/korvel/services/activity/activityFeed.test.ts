/*
 * Tests the activity feed against records saved in the local stores: paging, search, the words for
 * a failed change, relative times and the bounds of a month. Most tests save audit events and
 * stock movements through the small builders below, then read them back with pageActivities. Where
 * more than one page is read, the `next` of each answer is handed back as `after` until it is
 * null.
 */
import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import type { AuditEvent } from '@/apps/korvel/offline/audit/types';
import { stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import { mutationActivity } from '@/apps/korvel/services/audit/mutationActivity';
import { timeAgo } from './activityEvent';
import { pageActivities } from './activityFeed';

const branch = { businessId: 'shop', branchId: 'main' };
/**
 * Minutes within one fixed hour, so that a higher number is a later event and equal numbers share
 * the very same moment.
 */
const at = (minute: number) => new Date(Date.UTC(2026, 2, 10, 4, minute)).toISOString();

const event = (id: string, minute: number, more: Partial<AuditEvent> = {}): AuditEvent => ({
  ...branch,
  id,
  eventType: 'menu.configured',
  module: 'Settings',
  action: 'Menu changed',
  summary: `Event ${id}`,
  entityType: 'menu',
  entityId: 'm',
  actor: { email: 'nena@tindahan.example' },
  source: 'local_offline',
  outcome: 'success',
  priority: 'routine',
  createdAt: at(minute),
  updatedAt: at(minute),
  syncStatus: 'synced',
  ...more,
});

const movement = (id: string, minute: number, type: 'purchase' | 'sale') => ({
  ...branch,
  id,
  productId: 'bigas-na-puti',
  type,
  quantityDelta: 2,
  createdAt: at(minute),
  updatedAt: at(minute),
});

test('pages tell each thing that happened in the branch once, in the order of their times', async () => {
  // Twelve of one moment: a page may end among them.
  await auditEvents.save(Array.from({ length: 12 }, (_, index) => event(`same-${index}`, 5)));
  // Of these only 'old' is expected in the feed: 'inventory:a' must not appear beside the stock
  // movement a, and the last two belong to another branch and another business.
  await auditEvents.save([
    event('old', 1),
    event('inventory:a', 8),
    { ...event('far', 9), branchId: 'other' },
    { ...event('foreign', 9), businessId: 'other' },
  ]);
  await stockMovements.save([movement('a', 7, 'purchase'), movement('b', 7, 'sale')]);

  const ids: string[] = [];
  let after: string | null = null;
  let pages = 0;
  do {
    const page: Awaited<ReturnType<typeof pageActivities>> = await pageActivities(branch, {
      after,
      limit: 5,
    });
    ids.push(...page.events.map(({ id }) => id));
    after = page.next;
    pages += 1;
  } while (after);
  // Fourteen entries by fives: inv_a with four of the same moment, five more of them, then the
  // last three with 'old'. The second and third page start at that shared moment again and leave
  // out the ids that the cursor lists as shown.
  expect(pages).toBe(3);
  expect(ids).toHaveLength(14);
  expect(new Set(ids).size).toBe(14);
  expect([ids[0], ids.at(-1)]).toEqual(['inv_a', 'old']);
  // From minute 6 on only the purchase is left. Its product was never saved here, so the
  // description falls back on the end of the product's id.
  const { events } = await pageActivities(branch, { from: at(6) });
  expect(events).toMatchObject([{ title: 'Stock Received', description: '-na-puti · +2 units' }]);
});

test.each([
  ['received', ['inv_c', 'inv_b', 'inv_a']],
  ['puti', ['inv_a']],
  ['+3 units', ['inv_b']],
  ['pena', ['inv_b', 'done']],
  ['pena ana', ['done']],
  ['nobody', []],
])('"%s" finds what says so', async (search, ids) => {
  await auditEvents.save([event('done', 1, { actor: { name: 'Ana Peña' } })]);
  await stockMovements.save([
    movement('a', 2, 'purchase'),
    { ...movement('b', 3, 'purchase'), productId: 'suka', quantityDelta: 3, reason: 'From Peña' },
    { ...movement('c', 4, 'purchase'), productId: 'suka' },
  ]);
  // Accents and the order of words don't count, but each word must occur: 'pena' finds a reason
  // and an actor, 'pena ana' the actor alone.
  expect((await pageActivities(branch, { search })).events.map(({ id }) => id)).toEqual(ids);
});

test('what is read in another language is found by what it says there', async () => {
  await auditEvents.save([
    event('gone', 1, { summary: 'Ana was terminated' }),
    event('menu', 2, { summary: 'Menu changed' }),
  ]);
  await stockMovements.save([movement('a', 3, 'purchase')]);
  const find = async (search: string, ...toldAs: string[]) =>
    (await pageActivities(branch, { search, toldAs })).events.map(({ id }) => id);
  // The searched word stands in no record. The entry is found through toldAs, which carries the
  // words that the record itself uses.
  expect(await find('natanggal', 'was terminated')).toEqual(['gone']);
  expect(await find('dumating', 'Stock Received')).toEqual(['inv_a']);
});

test('a change that failed is told in red, with its reason', () => {
  const failed = event('x', 1, { outcome: 'failed', failureReason: 'No network', module: 'Appointments' });
  expect(mutationActivity(failed)).toMatchObject({
    category: 'customer',
    color: '#C62828',
    description: 'Menu changed · nena@tindahan.example · No network',
  });
  // The action is a code here, not words for a reader, and the description is expected to hold
  // nothing but who did it.
  const reviewed = event('y', 1, { action: 'review_remittance' });
  expect(mutationActivity(reviewed).description).toBe('nena@tindahan.example');
});

test.each([
  [59, 'just now'],
  [60, '{count} min ago'],
  [119 * 60, '{count} hr ago'],
  [24 * 3600, '{count} day ago'],
  [-3600, 'just now'],
])('%i seconds ago reads "%s"', (seconds, text) => {
  // A fixed now keeps the limits exact: 59 seconds are no full minute, 119 minutes round down to
  // one hour, and a time ahead counts as zero. The text keeps its {count} for the translation to
  // fill.
  const now = Date.UTC(2026, 2, 10);
  expect(timeAgo(new Date(now - seconds * 1000).toISOString(), now).text).toBe(text);
});

test('the file of a month holds all of its days, from midnight in Manila on', async () => {
  // One event an hour, more than three pages of 200, so the cursor has to carry the search and the
  // bounds across four reads.
  const march = Array.from({ length: 620 }, (_, index) => ({
    ...event(`march-${index}`, 0),
    createdAt: new Date(Date.UTC(2026, 2, 1, index)).toISOString(),
  }));
  // Seven in the morning of the first of April: in Greenwich it is still March.
  await auditEvents.save([...march, { ...event('april', 0), createdAt: '2026-03-31T23:00:00.000Z' }]);
  const found: string[] = [];
  let after: string | null = null;
  do {
    const page: Awaited<ReturnType<typeof pageActivities>> = await pageActivities(branch, {
      after,
      limit: 200,
      search: 'event march',
      from: '2026-02-28T16:00:00.000Z',
      until: '2026-03-31T15:59:59.999Z',
      categories: ['user'],
    });
    found.push(...page.events.map(({ id }) => id));
    after = page.next;
  } while (after);
  // The set shows that none is missing, the length that none came twice.
  expect(new Set(found).size).toBe(620);
  expect(found).toHaveLength(620);
});
