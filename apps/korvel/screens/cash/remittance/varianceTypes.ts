import type { RemittanceVarianceItem } from '@/apps/korvel/offline/cash/types';

export type VarianceType = RemittanceVarianceItem['type'];

export const VARIANCE_LABELS: Record<VarianceType, string> = {
  expense: 'Store expense',
  bill: 'Bill paid',
  employee_cash_advance: 'Cash advance to staff',
  customer_utang: 'Customer utang',
  payment_method_correction: 'Wrong payment method',
  unresolved_shortage: 'Unresolved cash shortage',
  unresolved_overage: 'Unresolved cash overage',
};
