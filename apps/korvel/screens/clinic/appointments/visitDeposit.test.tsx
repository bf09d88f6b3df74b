import { randomUUID } from 'node:crypto';
import { screen, waitFor } from '@testing-library/react-native';
import { press } from '@/apps/korvel/screens/pos/testing/till';
import { bookVisit } from '@/apps/korvel/services/clinic/bookings';
import { saveClinicService } from '@/apps/korvel/services/clinic/clinicServices';
import { savePatient } from '@/apps/korvel/services/clinic/patients';
import { pageOfVisits } from '@/apps/korvel/services/clinic/visits';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { ClinicAppointmentsScreen } from './ClinicAppointmentsScreen';

const branch = { businessId: 'test-business', branchId: 'test-branch' };

test('the desk sees the deposit that a patient was asked for, and takes it, and is offered the rest before they are seen', async () => {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'clinic' });
  const service = await saveClinicService({ ...branch, kind: 'service', name: 'Check-up', price: 500 });
  const { patient } = await savePatient({ ...branch, displayName: 'Luz Reyes' });
  if (!patient) throw new Error('Nobody else is on file.');
  await bookVisit({
    ...branch,
    id: randomUUID(),
    patient,
    date: philippineBusinessDate(),
    startTime: '09:00',
    lines: [{ id: randomUUID(), serviceId: service.id }],
    depositRequired: 200,
    insurancePreparation: 'details_needed',
  });
  await openScreen(<ClinicAppointmentsScreen />, { vertical: 'clinic' });
  await waitFor(() => screen.getByText('Deposit to pay: ₱200.00'));
  screen.getByText('Insurance details needed');
  await press('Luz Reyes');
  await press('Take deposit of ₱200.00');
  await press('Take ₱200.00');
  await waitFor(() => expect(screen.queryByText('Deposit to pay: ₱200.00')).toBeNull());
  expect((await pageOfVisits(branch)).records).toMatchObject([{ paid: 200, balance: 300 }]);
  await press('Luz Reyes');
  screen.getByText('Take payment · ₱300.00');
  await press('Cancel appointment');
  screen.getByText('₱200.00 was paid for it. Give it back by voiding its receipt, or keep it.');
});
