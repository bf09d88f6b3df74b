import { normalizeReceiptPrefix } from '@/apps/korvel/offline/sales/receiptNumberRecords';
import { calculateServiceCharge, calculateTax } from '@/apps/korvel/offline/workspace/taxRules';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import { roundMoney } from '@/platform/values/money';
import type { ReceiptSale } from './saleReceipt';

const line = (id: string, sku: string, name: string, qty: number, price: number) => ({
  id,
  productId: id,
  catalogItemId: id,
  sku,
  name,
  qty,
  price,
  lineTotal: qty * price,
});

/** A sale that never was, for trying a printer and for settings that show what they do: it has all that a receipt can show. */
export function sampleReceipt(profile: Partial<BusinessProfile> = {}): ReceiptSale {
  const now = new Date().toISOString();
  const items = [
    line('t1', 'KAPE-250', 'Kapeng barako 250g', 1, 180),
    line('t2', 'PAN-10', 'Pandesal', 4, 5),
  ];
  const [subtotal, discountTotal] = [200, 10];
  const serviceChargeTotal = calculateServiceCharge(profile, subtotal, discountTotal);
  const taxTotal = calculateTax(profile, subtotal - discountTotal, serviceChargeTotal);
  const added = profile.taxPriceMode === 'exclusive' ? taxTotal : 0;
  const total = roundMoney(subtotal - discountTotal + serviceChargeTotal + added);
  const paid = { intentId: '', status: 'confirmed', idempotencyKey: '' } as const;
  return {
    id: 'test-print-001',
    businessId: '',
    branchId: '',
    deviceId: '',
    businessVertical: 'retail',
    transactionNumber: 'TEST-0001',
    receiptNumber: `${normalizeReceiptPrefix(profile.receiptPrefix)}-TEST-0001`,
    items,
    payments: [
      { ...paid, method: 'gcash', amount: 100, referenceNumber: '0012345' },
      { ...paid, method: 'cash', amount: roundMoney(total - 100) },
    ],
    subtotal,
    discountTotal,
    serviceChargeTotal,
    taxTotal,
    total,
    amountTendered: 500,
    changeGiven: roundMoney(600 - total),
    customerName: 'Aling Nena',
    status: 'completed',
    syncStatus: 'synced',
    createdAt: now,
    updatedAt: now,
  };
}
