import { normalizeProductCode } from '@/apps/korvel/offline/catalog/productCodes';

export interface ProductCodesInput {
  sku: string;
  barcode: string;
  /** The codes of the branch's other products. */
  existingSkus?: readonly string[];
  existingBarcodes?: readonly string[];
}

export type ProductCodesResult =
  { valid: true; sku: string; barcode: string } | { valid: false; field: 'sku' | 'barcode'; message: string };

const isCodeAmong = (code: string, existing: readonly string[] = []): boolean => {
  const normal = normalizeProductCode(code);
  return normal !== '' && existing.some((other) => normalizeProductCode(other) === normal);
};

export function validateProductCodes(input: ProductCodesInput): ProductCodesResult {
  const sku = normalizeProductCode(input.sku);
  const barcode = input.barcode.trim();
  const refuse = (field: 'sku' | 'barcode', message: string) => ({ valid: false, field, message }) as const;
  if (!/^\d*$/.test(barcode)) return refuse('barcode', 'Barcode must contain numbers only.');
  if (isCodeAmong(sku, input.existingSkus)) return refuse('sku', 'This SKU is already used in this branch.');
  if (isCodeAmong(barcode, input.existingBarcodes)) {
    return refuse('barcode', 'This barcode is already used in this branch.');
  }
  return { valid: true, sku, barcode };
}
