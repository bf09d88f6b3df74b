import {
  METHODS_OF_CONTEXT,
  type PaymentContext,
  paymentMethodLabel,
} from '@/apps/korvel/offline/pos/paymentMethods';
import { type PaymentMethodSetting, paymentSettings } from '@/apps/korvel/offline/pos/paymentSettingRecords';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type PaymentSettings, paymentSettingsOfDevice } from '@/apps/korvel/services/pos/posStores';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { joined } from '@/platform/values/filledText';
import { namedUuid } from '@/platform/values/namedUuid';

const idOf = ({ businessId, branchId }: BranchScope, key: PaymentMethodKey) =>
  namedUuid('payment setting', businessId, branchId, key);

/** Where customers' money goes, as people read it in the trail. */
const accountText = (setting: PaymentMethodSetting, key: PaymentMethodKey) =>
  joined(
    paymentMethodLabel(key),
    setting.accountName,
    setting.accountNumber,
    setting.qrImageUri ? 'QR code' : undefined,
  );

/** Somebody could let customers pay into an account of their own: first of all it is written down. */
async function noteAccount(key: PaymentMethodKey, before: PaymentMethodSetting, after: PaymentMethodSetting) {
  const fields = ['accountName', 'accountNumber', 'qrImageUri'] as const;
  if (fields.every((field) => (before[field] ?? '') === (after[field] ?? ''))) return;
  // A till that sells has no need of it.
  const { settingsAuditService } = await import('@/apps/korvel/services/audit/settingsAuditService');
  await settingsAuditService.record({
    action: 'payment_account_changed',
    title: 'Payment account changed',
    previousValue: accountText(before, key),
    newValue: accountText(after, key),
  });
}

export const paymentSettingsService = {
  async getAll(scope?: BranchScope): Promise<PaymentSettings> {
    const device = await (await paymentSettingsOfDevice()).load();
    if (!scope) return device;
    const own = await paymentSettings.find(scope);
    return { ...device, ...Object.fromEntries(own.map((setting) => [setting.key, setting])) };
  },

  /** The methods that may be chosen here, never none. */
  async getEnabled(context: PaymentContext, scope?: BranchScope): Promise<PaymentMethodKey[]> {
    const settings = await paymentSettingsService.getAll(scope);
    const enabled = METHODS_OF_CONTEXT[context].filter((method) => settings[method].enabled === true);
    return enabled.length > 0 ? enabled : ['cash'];
  },

  /** Into which wallets customers can pay from afar: whose number or QR code they can be shown. The cloud asks the same. */
  async walletsShown(scope: BranchScope): Promise<string[]> {
    const own = await paymentSettings.find(scope);
    return (['gcash', 'maya'] as const).flatMap((method) => {
      const { enabled, accountNumber, qrImageUri = '' } = own.find(({ key }) => key === method) ?? {};
      const isShown = enabled && (accountNumber || /^(data:image\/|https:)/i.test(qrImageUri));
      return isShown ? paymentMethodLabel(method) : [];
    });
  },

  isAllowed: (context: PaymentContext, method: PaymentMethodKey): boolean =>
    METHODS_OF_CONTEXT[context].includes(method),

  async update(
    key: PaymentMethodKey,
    patch: Partial<PaymentMethodSetting>,
    scope?: BranchScope,
  ): Promise<PaymentSettings> {
    await requireRight('cash.manage', 'settings.manage');
    const change = { ...patch, key, updatedAt: new Date().toISOString() };
    if (!scope) {
      const device = await (await paymentSettingsOfDevice()).update((all) => ({
        ...all,
        [key]: { ...all[key], ...change },
      }));
      cacheAsideService.publish(['settings']);
      return device;
    }
    const { [key]: device } = await (await paymentSettingsOfDevice()).load();
    const id = idOf(scope, key);
    const { businessId, branchId } = scope;
    const known = { ...device, ...(await paymentSettings.get(scope, id)) };
    await noteAccount(key, known, { ...known, ...change });
    await writeTogether(async (together) => {
      const own = await paymentSettings.get(scope, id, together);
      await paymentSettings.save([{ ...device, ...own, ...change, id, businessId, branchId }], together);
    });
    return paymentSettingsService.getAll(scope);
  },
};
