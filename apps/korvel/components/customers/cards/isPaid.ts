import type { ProgramEnrollment } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

/** A membership begins with its money. Asks nothing where it costs nothing. */
export const isPaid = async (
  fee: number,
  method: ProgramEnrollment['paymentMethod'] = 'counter_cash',
): Promise<boolean> =>
  fee <= 0 ||
  confirm({
    title: fillText('Did the customer pay {amount}?', { amount: formatPeso(fee) }),
    message: method === 'qr_payment' ? 'It counts as paid by QR code.' : 'It counts as money in your drawer.',
    confirmLabel: 'Paid',
  });
