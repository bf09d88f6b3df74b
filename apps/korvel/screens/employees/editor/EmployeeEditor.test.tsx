import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { View } from 'react-native';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { openScreen, tablet } from '@/apps/korvel/testing/openScreen';
import { EmployeeEditor } from './EmployeeEditor';

test('who writes down a phone number leaves alone what somebody else has changed meanwhile', async () => {
  const saved = jest.fn();
  const nothing = () => undefined;
  const open = (shown: ReactElement) => openScreen(shown, { path: '/korvel/employees', size: tablet });
  const { session } = await open(<View />);
  const ana = await act(async () =>
    employeeService.createEmployee({ ...session, fullName: 'Ana Cruz', role: 'cashier' }),
  );
  screen.unmount();
  await open(<EmployeeEditor branch={session} employee={ana} isOwner onSaved={saved} onClose={nothing} />);
  await act(async () => {
    await employeeService.updateEmployee(ana.id, { salaryAmount: 700, position: 'Head cashier' });
  });
  fireEvent.changeText(screen.getByLabelText('Phone'), '0917 123 4567');
  await act(async () => fireEvent.press(screen.getByText('Save')));
  await waitFor(() => expect(saved).toHaveBeenCalled());
  expect(await employeeService.getEmployee(ana.id)).toMatchObject({
    phone: '0917 123 4567',
    salaryAmount: 700,
    position: 'Head cashier',
  });
});
