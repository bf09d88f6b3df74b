import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { listLaundryServices, saveLaundryService } from '@/apps/korvel/services/laundry/laundryServiceList';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { ServiceForm } from './ServiceForm';

test('a price that somebody else changes stays while the service is renamed', async () => {
  const branch = { businessId: 'test-business', branchId: 'test-branch' };
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'laundry' });
  const wash = { ...branch, name: 'Wash', category: 'wash_dry_fold', pricingUnit: 'kg', unitPrice: 60 };
  const terms = { minimumQuantity: 5, standardTurnaroundHours: 24, rushSurchargePercent: 0 };
  const { id } = await saveLaundryService({ ...wash, ...terms });
  const [service] = await listLaundryServices(branch);
  const close = jest.fn();
  await openScreen(<ServiceForm branch={branch} service={service} onSaved={close} onClose={close} />, {
    vertical: 'laundry',
  });
  await act(async () => void (await saveLaundryService({ ...wash, ...terms, id, unitPrice: 75 })));
  fireEvent.changeText(screen.getByLabelText('Name'), 'Wash and fold');
  await act(async () => fireEvent.press(screen.getByText('Save service')));
  await waitFor(async () =>
    expect(await listLaundryServices(branch)).toMatchObject([{ name: 'Wash and fold', unitPrice: 75 }]),
  );
});
