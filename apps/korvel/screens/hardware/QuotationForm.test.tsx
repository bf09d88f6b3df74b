import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import {
  createHardwareQuotation,
  findHardwareQuotation,
  type HardwareQuotation,
} from '@/apps/korvel/services/hardware/quotations';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { QuotationForm } from './QuotationForm';

const branch = { businessId: 'test-business', branchId: 'test-branch' };

test('a project that was typed and not added is the quotation’s all the same', async () => {
  await enterWorkplace({ userId: 'test-user', ...branch, role: 'owner', businessVertical: 'hardware' });
  const cart = createPosCart(branch.businessId);
  cart.addProduct({
    id: 'roof',
    productId: 'roof',
    name: 'Sheet',
    price: 210,
    unit: 'pc',
    status: 'available',
  });
  cart.setCustomer({ id: 'villa', customerName: 'Villa' });
  await createHardwareQuotation(branch, cart, { id: 'quoted', depositAmount: 0 });
  const find = () => findHardwareQuotation({ ...branch, orderId: 'quoted' }) as Promise<HardwareQuotation>;
  const props = { branch, quotation: await find(), onSaved: jest.fn(), onClose: () => undefined };
  await openScreen(<QuotationForm {...props} />, { path: '/korvel/operations', vertical: 'hardware' });
  fireEvent.changeText(await screen.findByLabelText('Project'), 'Villa Roof');
  await act(async () => fireEvent.press(screen.getByText('Save quotation')));
  await waitFor(() => expect(props.onSaved).toHaveBeenCalled());
  expect(await find()).toMatchObject({ projectName: 'Villa Roof', projectId: expect.any(String) });
});
