import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';

/** Thrown when another device has changed the order since. */
export class OperationalOrderConflictError extends UserActionError {
  override name = 'OperationalOrderConflictError';
  readonly orderId: string;
  readonly expectedRevision: number;
  readonly actualRevision: number;
  readonly conflictingDeviceId?: string;
  constructor(order: Order, expectedRevision: number | undefined, message?: string) {
    const { revision, details } = readOrder(order);
    super(
      message ??
        fillText('Order changed on another POS (expected revision {expected}, found {actual}).', {
          expected: expectedRevision ?? revision,
          actual: revision,
        }),
    );
    this.orderId = order.id;
    this.expectedRevision = expectedRevision ?? revision;
    this.actualRevision = revision;
    this.conflictingDeviceId = details.editor?.deviceId ?? order.changes.at(-1)?.deviceId;
  }
}
