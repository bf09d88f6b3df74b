import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { knownMedicines, lastSheetOf, sheetOf } from './knownMedicines';
import { prescribe } from './medicalRecords';

const branch = { businessId: 'clinic', branchId: 'main' };
const patient = { ...branch, patientId: 'luz' };
const amoxicillin = { medication: 'Amoxicillin', strength: '500 mg', dosage: '1 capsule' };
const reyes = { id: 'reyes', displayName: 'Dr. Reyes' };

test('what is typed brings the medicines written most often; a sheet has those of one doctor, one patient and one day', async () => {
  jest.useFakeTimers({ now: new Date('2026-03-02T02:00:00Z'), doNotFake: ['nextTick', 'setImmediate'] });
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'clinic' });
  const write = async (
    medicine: typeof amoxicillin,
    frequency: string,
    patientId = 'luz',
    provider = reyes,
  ) => {
    jest.advanceTimersByTime(60_000);
    return prescribe({ ...branch, patientId }, { ...medicine, frequency, provider });
  };
  await write(amoxicillin, 'twice daily');
  await write(amoxicillin, 'every 8 hours', 'bea');
  const first = await write(amoxicillin, 'every 8 hours');
  await write(amoxicillin, 'every 8 hours');
  await write({ ...amoxicillin, medication: 'Losartan' }, 'once daily', 'luz', {
    id: 'lim',
    displayName: 'Dr. Lim',
  });
  const known = await knownMedicines(branch, 'amox');
  expect(known.map(({ frequency }) => frequency)).toEqual(['every 8 hours', 'twice daily']);
  expect(JSON.stringify(known)).not.toMatch(/luz|bea|Reyes/);

  jest.setSystemTime(new Date('2026-03-03T02:00:00Z'));
  const next = await write({ ...amoxicillin, medication: 'Cetirizine' }, 'every night');
  expect((await sheetOf(first)).map(({ frequency }) => frequency)).toEqual(['twice daily', 'every 8 hours']);
  expect((await lastSheetOf(patient)).map(({ id }) => id)).toEqual([next.id]);
});
