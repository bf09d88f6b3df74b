import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { View } from 'react-native';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { OpenUtangDialog } from './OpenUtangDialog';

test.each(['0917 111 2222', undefined])(
  'a debtor whose email is new is nobody else, with a limit of their own: found by the number %s, or asked for',
  async (typedPhone) => {
    const { session } = await openScreen(<View />, { path: '/korvel/credit' });
    const branch = { businessId: session.businessId, branchId: session.branchId };
    const { customerId } = await act(async () => {
      const luz = {
        ...branch,
        customerName: 'Luz',
        customerPhone: '09171112222',
        customerEmail: 'old@luz.ph',
      };
      const account = await creditService.openAccount(luz);
      return creditService.charge(account.id, 450, 'Bigas');
    });
    screen.unmount();
    const opened = jest.fn();
    await openScreen(<OpenUtangDialog branch={branch} onOpened={opened} onClose={() => undefined} />, {
      path: '/korvel/credit',
    });
    fireEvent.changeText(screen.getByLabelText('Customer name'), 'Luz');
    if (typedPhone) fireEvent.changeText(screen.getByLabelText('Phone'), typedPhone);
    else fireEvent.press(screen.getByText('No phone'));
    fireEvent.changeText(screen.getByLabelText('Email (optional)'), 'New@luz.ph');
    await act(async () => fireEvent.press(screen.getByText('Open account')));
    if (typedPhone) {
      await waitFor(() => expect(opened).toHaveBeenCalled());
      expect(opened).toHaveBeenCalledWith(expect.objectContaining({ customerId, balance: 450 }));
      expect((await customerService.getCustomer(customerId))?.email).toBe('new@luz.ph');
    } else {
      await waitFor(() => screen.getByText('Choose them below, or tell them apart.'));
    }
  },
);
