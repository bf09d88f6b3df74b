import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';
import type { PaymentMethodKey } from './types';

/** How a branch takes one method: what cashiers and customers see of it. */
export interface PaymentMethodSetting {
  key: PaymentMethodKey;
  enabled: boolean;
  accountName?: string;
  accountNumber?: string;
  /** The picture itself: it goes where the setting goes. */
  qrImageUri?: string;
  qrReference?: string;
  notes?: string;
  updatedAt?: string;
}

/** The payment methods that a branch has set up, one record each. */
export const paymentSettings = declareRecords<PaymentMethodSetting & BusinessRecord>({
  name: 'payment_settings',
  domains: ['settings'],
  access: {
    ...readers.cash,
    add: ['cash.manage', 'settings.manage'],
    change: ['cash.manage', 'settings.manage'],
    remove: [],
    shares: 'sales',
  },
  cloud: wholeRecord({ table: 'korvel_payment_settings', order: 18 }),
  survivesReset: true,
});
