import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { ReceivableSettlementModal } from '@/apps/korvel/components/quotations/ReceivableSettlementModal';
import { CustomersScreen } from '@/apps/korvel/screens/customers/CustomersScreen';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { plenboAccountingRepository as accounts } from '@/apps/korvel/services/quotations/receivables/plenboAccountingRepository';
import { plenboReportingRepository } from '@/apps/korvel/services/quotations/receivables/plenboReportingRepository';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { philippineBusinessDate } from '@/platform/values/businessDate';

test('a dialog that is opened with an old copy takes from what is owed now, once for two presses', async () => {
  const { session } = await openScreen(<CustomersScreen {...{ role: 'owner' }} initialTab="receivables" />, {
    ...{ path: '/korvel/customers', vertical: 'duvozoz' },
  });
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const old = await act(async () => {
    const customerName = 'Rogelio Pascual';
    const { id: customerId } = await customerService.findOrCreateCustomer({ ...branch, customerName });
    return (await accounts.createManualReceivable({ ...branch, customerId, amount: 1000 })).receivable;
  });
  await act(() => accounts.recordPayments(old, [{ amount: 400, method: 'cash' }], 'before'));
  await screen.unmount();

  await openScreen(<ReceivableSettlementModal receivable={old} onClose={() => undefined} />, {
    ...{ path: '/korvel/customers', vertical: 'duvozoz' },
  });
  await waitFor(() => screen.getByText('Exact outstanding balance: ₱600.00'));
  await act(async () => {
    fireEvent.changeText(screen.getByLabelText('Payment amount'), '100');
  });
  await act(async () => {
    fireEvent.press(screen.getByText('Record customer payment'));
    fireEvent.press(screen.getByText('Record customer payment'));
  });
  await waitFor(() => screen.getByText('Sales Receipt ready'));
  const now = await accounts.getReceivable(old);
  expect(now).toMatchObject({ remainingBalance: 500, originalAmount: 1000, status: 'partially_paid' });

  const { customerId = '' } = old;
  const today = philippineBusinessDate();
  const statement = await plenboReportingRepository.generateStatement({
    ...{ customerId, periodStart: today, periodEnd: today },
    identity: { ...branch, businessName: 'Green Valley', branchName: 'Main', preparedBy: 'Rosa' },
  });
  expect(statement).toMatchObject({ newCharges: 1000, paymentsTotal: 500, closingBalance: 500 });
});
