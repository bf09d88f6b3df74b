import { notOfBranch } from '@/apps/korvel/offline/store/branchOwned';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { overDefaults } from '@/apps/korvel/offline/store/overDefaults';
import type { CreditAccount, CreditTransaction } from './records';

export interface CreditSettings {
  /** Pesos. */
  defaultCreditLimit: number;
  creditTermDays: number;
  allowPartialPayments: boolean;
  lateFeePercent: number;
  smsReminderTemplate: string;
  emailReminderSubject: string;
  emailReminderTemplate: string;
}

export interface CreditCache {
  accounts: CreditAccount[];
  transactions: CreditTransaction[];
  settings: CreditSettings;
  version: number;
}

export const DEFAULT_CREDIT_SETTINGS: Readonly<CreditSettings> = {
  defaultCreditLimit: 500,
  creditTermDays: 30,
  allowPartialPayments: true,
  lateFeePercent: 0,
  smsReminderTemplate:
    'Hello {{customer_name}}, this is {{store_name}}. Your Utang balance is {{amount}}, due {{due_date}}. {{payment_link}} Thank you.',
  emailReminderSubject: 'Utang reminder from {{store_name}}',
  emailReminderTemplate: [
    'Hello {{customer_name}},',
    'This is a reminder from {{store_name}} that your Utang balance is {{amount}} and is due on {{due_date}}.',
    '{{payment_link}}',
    'Please contact us if you have already paid. Thank you.',
  ].join('\n\n'),
};

const defaults = (): CreditCache => ({
  accounts: [],
  transactions: [],
  settings: { ...DEFAULT_CREDIT_SETTINGS },
  version: 1,
});

const store = createJsonStore<CreditCache>({
  key: 'korvel.credit.v1',
  defaults,
  normalize(stored) {
    const cache = overDefaults(defaults(), stored);
    return { ...cache, settings: { ...DEFAULT_CREDIT_SETTINGS, ...cache.settings } };
  },
  withoutBranch(cache, branch) {
    const accounts = cache.accounts.filter(notOfBranch(branch));
    const remaining = new Set(accounts.map(({ id }) => id));
    const transactions = cache.transactions.filter(({ creditAccountId }) => remaining.has(creditAccountId));
    return { ...cache, accounts, transactions };
  },
});

/** Answers the defaults when the device cannot read; an update then fails instead of building on them. */
export const loadCreditCache = (): Promise<CreditCache> => store.load().catch(defaults);

export const updateCreditCache = (updater: (current: CreditCache) => CreditCache): Promise<CreditCache> =>
  store.update(updater);

export const resetCreditCacheAfterDataReset = (): void => store.forget();
