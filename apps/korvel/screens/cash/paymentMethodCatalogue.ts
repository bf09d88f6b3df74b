import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';

export interface SetUpMethod {
  key: PaymentMethodKey;
  label: string;
  description: string;
  hint: string;
  /** Says what there is to set up beside on and off. */
  kind?: 'account' | 'codes';
  hasQr?: boolean;
  /** Needs a gateway that is not here yet. */
  isLocked?: boolean;
}

export const CASH_SCREEN_METHODS: readonly SetUpMethod[] = [
  {
    key: 'cash',
    label: 'Cash',
    description: 'Enable cash tender only',
    hint: 'Cash has no account details. Enable or disable only.',
  },
  {
    key: 'check',
    label: 'Check',
    description: 'Track checks to encash',
    hint: 'Every check number is recorded separately. One receipt may contain multiple checks.',
  },
  {
    key: 'gcash',
    label: 'GCash',
    description: 'E-wallet at checkout',
    hint: 'Upload QR and save GCash account details.',
    kind: 'account',
    hasQr: true,
  },
  {
    key: 'maya',
    label: 'Maya',
    description: 'E-wallet at checkout',
    hint: 'Upload QR and save Maya account details.',
    kind: 'account',
    hasQr: true,
  },
  {
    key: 'qrph',
    label: 'QRPh',
    description: 'Manual QR now · API soon',
    hint: 'Manual QRPH upload is available. QRPH webhook/API connector is marked soon.',
    kind: 'account',
    hasQr: true,
  },
  {
    key: 'card',
    label: 'Card',
    description: 'Payment gateway API soon',
    hint: 'Card payments require a payment gateway API connection and cannot be enabled yet.',
    isLocked: true,
  },
  {
    key: 'bank_transfer',
    label: 'Bank Transfer',
    description: 'Show account details',
    hint: 'Bank name, account name, and account number.',
    kind: 'account',
  },
  {
    key: 'store_credit',
    label: 'Store Credit',
    description: 'Generate/redeem codes',
    hint: 'Create multiple store credit codes with amount, expiry, and receipt limits.',
    kind: 'codes',
  },
  {
    key: 'gift_card',
    label: 'Gift Card',
    description: 'Generate/redeem cards',
    hint: 'Create multiple gift cards with amount, expiry, and redemption limits.',
    kind: 'codes',
  },
  {
    key: 'utang',
    label: 'Utang',
    description: 'Charge to customer credit',
    hint: 'Enable Utang here to make it available in POS checkout. A customer must be attached before completing an Utang sale.',
  },
];
