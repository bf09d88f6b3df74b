import { randomUUID } from 'node:crypto';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { bookVisit } from './bookings';
import { suggestedSlots } from './clashes';
import { saveClinicService } from './clinicServices';
import { savePatient } from './patients';
import { saveProvider } from './providers';
import { readTaken } from './visits';

const branch = { businessId: 'clinic', branchId: 'main' };
const date = '2099-03-02';

test('a doctor rests after a visit as long as its services ask, and is offered within working hours alone', async () => {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'clinic' });
  const service = (name: string, bufferMinutes: number) =>
    saveClinicService({ ...branch, kind: 'service', name, price: 500, durationMinutes: 15, bufferMinutes });
  const services = [await service('Consultation', 15), await service('Dressing', 30)];
  const availability = [{ weekday: 1, startsAt: '08:00', endsAt: '10:30' }];
  const doctor = await saveProvider({ ...branch, displayName: 'Dr. Lim', availability });
  const { patient } = await savePatient({ ...branch, displayName: 'Luz Reyes' });
  if (!patient) throw new Error('Nobody else is on file.');
  const lines = services.map(({ id }) => ({ id: randomUUID(), serviceId: id, providerId: doctor.id }));
  await bookVisit({ ...branch, id: randomUUID(), patient, date, startTime: '08:30', lines });

  const freeWith = async (bufferMinutes: number) =>
    suggestedSlots(
      {
        date,
        branchId: branch.branchId,
        bufferMinutes,
        lines: [{ id: 'line', durationMinutes: 30, providerId: doctor.id }],
        opensAt: '08:00',
        closesAt: '17:00',
        slotMinutes: 30,
      },
      await readTaken(branch, date),
    ).map(({ startTime, isFree }) => `${startTime}${isFree ? '' : ' taken'}`);
  expect(await freeWith(0)).toEqual(['08:00', '08:30 taken', '09:00 taken', '09:30', '10:00']);
  expect(await freeWith(15)).toEqual(['08:00 taken', '08:30 taken', '09:00 taken', '09:30', '10:00']);
});
