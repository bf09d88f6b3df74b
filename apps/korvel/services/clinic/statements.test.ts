/*
 * Plays a statement's life through the services: a patient is saved, statements are kept, and the
 * list and the patient's events are read back. The steps share one branch and build on each other,
 * so their order matters.
 */
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { pageOfEvents } from './medicalRecords';
import { savePatient } from './patients';
import { keepStatement, listStatements } from './statements';

const branch = { businessId: 'clinic', branchId: 'main' };

test('a cashier’s statement stays as it went out: handed out again it is one, and once more was paid another', async () => {
  await enterWorkplace({ userId: 'ben', ...branch, role: 'cashier', businessVertical: 'clinic' });
  const { patient } = await savePatient({ ...branch, displayName: 'Luz Reyes' });
  if (!patient) throw new Error('Nobody else is on file.');
  const bill = { id: 'visit', patientId: patient.id, patientName: 'Luz Reyes', invoiceNumber: 'R-1' };
  const owed = { ...branch, ...bill, serviceNames: ['ECG'], issuedAt: '2026-03-02T02:00:00.000Z' };
  const days = { patient, from: '2026-03-01', until: '2026-03-31' };
  const half = { ...owed, amount: 500, amountPaid: 200, balance: 300, status: 'partially_paid' as const };
  await keepStatement({ ...days, billings: [half] }, 'PNG');
  // The same days and sums give the same id, so this adds an event but no second statement.
  await keepStatement({ ...days, billings: [half] }, 'PDF');
  const paid = { ...half, amountPaid: 500, balance: 0, status: 'paid' as const };
  // Dated a minute ahead, so that the order by creation time is certain.
  await keepStatement({ ...days, billings: [paid], madeAt: new Date(Date.now() + 60_000) }, 'PDF');

  const kept = await listStatements({ ...branch, patientId: patient.id });
  expect(kept.map(({ bills }) => bills[0]?.balance)).toEqual([0, 300]);
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'clinic' });
  // Three hand-outs leave three events, though there are two statements.
  expect((await pageOfEvents({ ...branch, patientId: patient.id })).records).toHaveLength(3);
});
