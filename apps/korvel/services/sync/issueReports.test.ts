/** @jest-environment ./cloud/testing/appEnvironment.ts */
import type { TestCloud } from '@/cloud/testing/testCloud';
import { openCloud } from '@/platform/cloud/openCloud';
import { testNetwork } from '@/platform/testing/network';
import {
  type IssueReportInput,
  listIssueReports,
  saveIssueReport,
  sendWaitingIssueReports,
} from './issueReports';

/**
 * Found on globalThis rather than opened here; the cast is needed because TypeScript knows of no
 * such property.
 */
const { testCloud } = globalThis as unknown as { testCloud: TestCloud };

const input: IssueReportInput = {
  kind: 'HARDWARE_ISSUE',
  title: 'Hardware needs attention.',
  message: 'The connected device did not respond as expected.',
  sanitizedError: 'printer: no paper',
  errorReferenceId: 'ERR-1',
  route: '/korvel/pos',
  role: 'cashier',
  businessId: 'business-1',
};

/**
 * The left join keeps a ticket without a message and repeats one that has two, so the number of
 * rows checks the messages too.
 */
const tickets = () =>
  testCloud.sql(`select subject, business_id, branch_id, customer_email, category, priority, status, source, message,
      sender_role from korvel_support_tickets t left join korvel_support_messages m on m.ticket_id = t.id
    order by t.created_at`);

const statuses = async () => (await listIssueReports()).map(({ status }) => status);

async function signUp() {
  const cloud = await openCloud();
  await cloud?.auth.signUp({ email: 'ana@example.com', password: 'kape2024' });
}

test('reports wait on the device until somebody is signed in and online, and then each opens one ticket', async () => {
  // Saved at the same time, so neither report may overwrite the other in the store. The second has
  // no reference and gets a generated id.
  const saved = await Promise.all([
    saveIssueReport(input),
    saveIssueReport({ ...input, errorReferenceId: undefined }),
  ]);
  expect(saved[1]).toMatchObject({
    status: 'pending',
    id: expect.stringMatching(/^KV-[\dA-Z]+-[\dA-Z]{4}$/),
  });
  expect(await statuses()).toEqual(['pending', 'pending']);

  await signUp();
  // Somebody is signed in by now, so it is the missing network alone that keeps the third report
  // pending.
  testNetwork.set({ isConnected: false, isInternetReachable: false });
  expect((await saveIssueReport(input)).status).toBe('pending');
  testNetwork.set({ isConnected: true, isInternetReachable: true });

  // The first is refused; the answer to the second gets lost, although its ticket was opened.
  await testCloud.set({
    faults: [
      { on: 'korvel_support_tickets', outcome: 'refuse', status: 400, code: '23514', times: 1 },
      { on: 'korvel_support_tickets', outcome: 'lose the answer', times: 1 },
    ],
  });
  await sendWaitingIssueReports();
  await testCloud.calm();
  // Saving a report sends everything that waits, so this one call also clears the earlier three.
  const synced = await saveIssueReport({ ...input, kind: 'SYSTEM_ISSUE', businessId: '' });
  expect(synced).toMatchObject({ status: 'synced', supportTicketId: expect.any(String) });
  expect(await statuses()).toEqual(['synced', 'synced', 'synced', 'synced']);

  const rows = await tickets();
  // The report whose answer was lost goes up twice under the same ticket id. The second insert
  // meets the existing row, which counts as done, so four reports make four tickets.
  expect(rows).toHaveLength(4);
  // The category is the kind in lower case, and a hardware issue is one of the two kinds that get
  // high priority.
  expect(rows).toContainEqual({
    subject: 'Hardware needs attention.',
    business_id: 'business-1',
    branch_id: null,
    customer_email: 'ana@example.com',
    category: 'hardware_issue',
    priority: 'high',
    status: 'waiting_support',
    source: 'in_app',
    sender_role: 'customer',
    message:
      'The connected device did not respond as expected.\n\nReference: ERR-1\nRoute: /korvel/pos\nTechnical details: printer: no paper',
  });
});
