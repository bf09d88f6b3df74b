import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

/** A membership begins with its money in the drawer. Asks nothing where it costs nothing. */
export const isPaid = async (fee: number): Promise<boolean> =>
  fee <= 0 ||
  confirm({
    title: fillText('Did the customer pay {amount}?', { amount: formatPeso(fee) }),
    message: 'It counts as money in your drawer.',
    confirmLabel: 'Paid',
  });
