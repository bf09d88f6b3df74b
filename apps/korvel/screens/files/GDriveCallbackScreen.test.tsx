import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { SettingsView } from '@/apps/korvel/screens/clinic/appointments/SettingsView';
import { bookVisit } from '@/apps/korvel/services/clinic/bookings';
import { clinicCalendar } from '@/apps/korvel/services/clinic/calendar';
import { saveClinicService } from '@/apps/korvel/services/clinic/clinicServices';
import { savePatient } from '@/apps/korvel/services/clinic/patients';
import { readHours } from '@/apps/korvel/services/clinic/schedule';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { openTestWebPage } from '@/platform/testing/webPage';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';
import { GDriveCallbackScreen } from './GDriveCallbackScreen';

const branch = { businessId: 'test-business', branchId: 'test-branch' };

test.each([
  ['yes', { code: 'once' }, 'Google Calendar connected', { enabled: true, waiting: 0, sent: 1 }],
  ['no', { error: 'access_denied' }, 'Connection Failed', { enabled: false, waiting: 1, sent: 0 }],
])('whoever answers Google with %s finds the calendar so', async (_, answer, title, expected) => {
  const page = openTestWebPage('https://app.example.ph/korvel/clinic-appointments');
  buildSettings.googleClientIds.web = 'client';
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'clinic' });
  const service = await saveClinicService({ ...branch, kind: 'service', name: 'Check-up', price: 500 });
  const { patient } = await savePatient({ ...branch, displayName: 'Luz Reyes' });
  if (!patient) throw new Error('Nobody else is on file.');
  const lines = [{ id: newUuid(), serviceId: service.id }];
  const time = { date: philippineBusinessDate(), startTime: '23:00' };
  await bookVisit({ ...branch, id: newUuid(), patient, ...time, lines });

  await openScreen(<SettingsView branch={branch} hours={await readHours(branch)} />);
  await waitFor(() => screen.getByText('Connect Google Calendar'));
  await act(async () => void fireEvent.press(screen.getByText('Connect Google Calendar')));
  await waitFor(() => expect(page.address()).toContain('accounts.google.com'));
  const state = page.search().get('state') ?? '';
  screen.unmount();

  page.goTo('https://app.example.ph/korvel/gdrive-callback');
  let sent = 0;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    if (String(url).includes('/calendar/')) sent += 1;
    return Response.json({ access_token: 'a', refresh_token: 'r', expires_in: 3600 });
  });
  await openScreen(<GDriveCallbackScreen {...answer} state={state} />);
  await waitFor(() => screen.getByText(title));
  const { enabled } = await clinicCalendar.getSettings();
  expect({ enabled, waiting: await clinicCalendar.pendingCount(), sent }).toEqual(expected);
});
