import { randomUUID } from 'node:crypto';
import { practiceOf } from '@/apps/korvel/offline/workspace/isPractice';
import { storeTokens } from '@/apps/korvel/services/printing/google/googleTokens';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { bookVisit, moveVisit } from './bookings';
import { clinicCalendar } from './calendar';
import { saveClinicService } from './clinicServices';
import { savePatient } from './patients';

const branch = { businessId: 'clinic', branchId: 'main' };

test('visits wait for the calendar by their ids alone, and bring it their hours without a name', async () => {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'clinic' });
  const service = await saveClinicService({ ...branch, kind: 'service', name: 'Check-up', price: 500 });
  const { patient } = await savePatient({ ...branch, displayName: 'Luz Reyes', phone: '0917 000 0000' });
  if (!patient) throw new Error('Nobody else is on file.');
  const visits = [];
  for (const startTime of ['09:00', '10:00', '11:00']) {
    const lines = [{ id: randomUUID(), serviceId: service.id }];
    const visit = await bookVisit({
      ...branch,
      id: randomUUID(),
      patient,
      date: '2099-03-02',
      startTime,
      lines,
    });
    await clinicCalendar.queue(visit);
    visits.push(visit);
  }
  expect(await clinicCalendar.syncPending()).toMatchObject({ synced: 0, remaining: 3 });
  const [queued = ''] = await keyValueStore.keys('korvel.clinic.calendar.queue.v1');
  expect(JSON.parse((await keyValueStore.getItem(queued)) ?? '')).toHaveLength(3);
  expect(await keyValueStore.getItem(queued)).not.toContain('Luz');

  await moveVisit({ ...branch, orderId: visits[0]?.id ?? '' }, 'cancelled', 'Sick');
  await storeTokens({ accessToken: 'token', refreshToken: 'again', expiresAt: Date.now() + 3_600_000 });
  const sent: string[] = [];
  const answer = jest.spyOn(globalThis, 'fetch').mockImplementation(async (_url, options) => {
    sent.push(`${options?.method} ${options?.body ?? ''}`);
    // The second is refused, and the first was never there.
    return new Response('{}', { status: sent.length === 2 ? 500 : options?.method === 'DELETE' ? 404 : 200 });
  });
  expect(await clinicCalendar.syncPending()).toMatchObject({ synced: 1, remaining: 1 });
  expect(await clinicCalendar.syncPending()).toEqual({ synced: 1, remaining: 0 });
  answer.mockRestore();
  expect(sent.map((each) => each.split(' ')[0])).toEqual(['POST', 'POST', 'DELETE', 'POST']);
  expect(sent[0]).toContain('"dateTime":"2099-03-02T11:00:00","timeZone":"Asia/Manila"');
  expect(sent.join()).not.toMatch(/Luz|0917/);

  await clinicCalendar.queue({ id: randomUUID(), businessId: practiceOf('clinic'), branchId: 'main' });
  expect(await clinicCalendar.pendingCount()).toBe(0);
});
