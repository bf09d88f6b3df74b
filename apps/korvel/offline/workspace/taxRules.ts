import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import { roundMoney } from '@/platform/values/money';

type ChargeRules = Pick<
  BusinessProfile,
  'serviceChargeEnabled' | 'serviceChargeRate' | 'serviceChargeName' | 'serviceChargeApplyTo'
>;
type TaxRules = Pick<
  BusinessProfile,
  'taxEnabled' | 'taxRate' | 'taxPriceMode' | 'taxName' | 'taxApplyToServiceCharge' | 'vatStatus'
>;

/** The charges and taxes that are added to a sale, or are in its prices. */
export type SaleRules = ChargeRules & TaxRules;

/** A percentage from a stored profile, where a form may have left it as text. */
function percent(value: unknown, fallback: number, highest: number): number {
  const rate = value === undefined || value === null || value === '' ? fallback : Number(value);
  return Number.isFinite(rate) ? Math.min(highest, Math.max(0, rate)) : fallback;
}

export function calculateServiceCharge(
  profile: ChargeRules,
  subtotal: number,
  discount = 0,
  orderType = 'dine_in',
): number {
  if (profile.serviceChargeEnabled !== true) return 0;
  const target = profile.serviceChargeApplyTo || 'all';
  if (target !== 'all' && target !== orderType) return 0;
  const base = Math.max(0, roundMoney(subtotal - discount));
  return roundMoney((base * percent(profile.serviceChargeRate, 10, 30)) / 100);
}

export function calculateTax(profile: TaxRules, amount: number, serviceCharge = 0): number {
  if (profile.taxEnabled !== true || profile.vatStatus === 'exempt') return 0;
  const rate = percent(profile.taxRate, 12, 100);
  const base = Math.max(0, amount + (profile.taxApplyToServiceCharge === true ? serviceCharge : 0));
  const tax = profile.taxPriceMode === 'exclusive' ? (base * rate) / 100 : base - base / (1 + rate / 100);
  return roundMoney(tax);
}

/** "VAT" is what every profile starts with: on a business outside the VAT it is no name of its own. */
export function getTaxName({ taxName, vatStatus }: Pick<TaxRules, 'taxName' | 'vatStatus'>): string {
  const name = taxName?.trim() || 'VAT';
  return vatStatus === 'non-vat' && name === 'VAT' ? 'Percentage Tax' : name;
}

export function getServiceChargeName({ serviceChargeName }: Pick<ChargeRules, 'serviceChargeName'>): string {
  return serviceChargeName?.trim() || 'Service Charge';
}

/** The settings of the business that decide over the sum of a sale. */
export const saleRulesOf = (profile: SaleRules): SaleRules => ({
  serviceChargeEnabled: profile.serviceChargeEnabled,
  serviceChargeRate: profile.serviceChargeRate,
  serviceChargeName: profile.serviceChargeName,
  serviceChargeApplyTo: profile.serviceChargeApplyTo,
  taxEnabled: profile.taxEnabled,
  taxRate: profile.taxRate,
  taxPriceMode: profile.taxPriceMode,
  taxName: profile.taxName,
  taxApplyToServiceCharge: profile.taxApplyToServiceCharge,
  vatStatus: profile.vatStatus,
});
