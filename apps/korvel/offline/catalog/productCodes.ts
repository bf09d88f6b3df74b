import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';
import { fillText } from '@/platform/values/filledText';

// A product has up to two codes: a short readable one for people, and a barcode for scanners.

/** Two codes are the same when their normal forms are; an empty one is no code. */
export const normalizeProductCode = (code: string | undefined): string =>
  (code ?? '')
    .toUpperCase()
    .replace(/[^A-Z0-9-]+/g, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '');

export type CodeKind = 'sku' | 'barcode';

const takenTexts: Readonly<Record<CodeKind, string>> = {
  sku: 'SKU {code} already belongs to another product or variant in this branch.',
  barcode: 'Barcode {code} already belongs to another product or variant in this branch.',
};

export const takenCodeText = (kind: CodeKind, code: string): string => fillText(takenTexts[kind], { code });

export interface ProductIdentity {
  name?: string;
  brand?: string;
  size?: string;
  color?: string;
  unit?: string;
}

const LONGEST_SKU = 32;
const LAST_SUFFIX = 999;
const LONGEST_SUFFIX = '-999'.length;

const wordsThatSayNothing = new Set(
  'AND THE WITH OF A AN PACK PCS PC PIECE PRODUCT NEW CLASSIC ORIGINAL'.split(' '),
);
const QUANTITY = /^\d+(?:G|KG|ML|L|OZ|PCS?)?$/;
const QUANTITY_IN_NAME = /(\d+(?:\.\d+)?)\s*(KG|G|MG|L|ML|OZ|PCS?|S)\b/;

const toWords = (text = '') =>
  text
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toUpperCase()
    .split(/[^A-Z0-9]+/)
    .filter(Boolean);

function brandPart(words: readonly string[]): string {
  const [first] = words;
  if (first === undefined) return 'ITEM';
  if (words.length === 1) return first.slice(0, 10);
  return words
    .map((word) => word.charAt(0))
    .join('')
    .slice(0, 6);
}

function sizePart({ name = '', size, unit = '' }: ProductIdentity): string {
  const given = (size || unit).toUpperCase().replace(/[^A-Z0-9]/g, '');
  if (given) return given.slice(0, 10);
  const [, amount, measure = ''] = QUANTITY_IN_NAME.exec(name.toUpperCase()) ?? [];
  return amount ? `${amount}${measure === 'PC' ? 'PCS' : measure}`.slice(0, 10) : '';
}

/** The readable code that a product gets when nobody else has it. */
export function plainSku(product: ProductIdentity): string {
  const brand = toWords(product.brand);
  const known = new Set([...brand, ...toWords(product.size)]);
  const words = toWords(product.name).filter(
    (word) => !known.has(word) && !wordsThatSayNothing.has(word) && !QUANTITY.test(word),
  );
  const name = (words.slice(0, 3).join('-') || 'ITEM').slice(0, 18);
  const parts = [brandPart(brand), name, sizePart(product)].filter(Boolean);
  return normalizeProductCode(parts.join('-')).slice(0, LONGEST_SKU);
}

const cutTo = (sku: string, length: number) => sku.slice(0, length).replace(/-+$/, '');

/** Whatever number comes behind the SKU, it begins like this. */
export const startOfSku = (plain: string): string => cutTo(plain, LONGEST_SKU - LONGEST_SUFFIX);

export const generateReadableSku = (product: ProductIdentity, taken: Iterable<string> = []): string =>
  withFreeNumber(plainSku(product), taken);

/** The SKU itself, or with the first number behind it that nobody has. */
export function withFreeNumber(plain: string, taken: Iterable<string>): string {
  const takenCodes = new Set(Array.from(taken, normalizeProductCode));
  if (!takenCodes.has(normalizeProductCode(plain))) return plain;
  for (let number = 2; number <= LAST_SUFFIX; number += 1) {
    const suffix = `-${String(number).padStart(2, '0')}`;
    const sku = `${cutTo(plain, LONGEST_SKU - suffix.length)}${suffix}`;
    if (!takenCodes.has(sku)) return sku;
  }
  throw new Error('No unique SKU could be generated. Enter a SKU manually.');
}

function checkDigit(digits: string): number {
  const sum = Array.from(digits, Number).reduce(
    (total, digit, index) => total + digit * (index % 2 ? 3 : 1),
    0,
  );
  return (10 - (sum % 10)) % 10;
}

/**
 * Makes a barcode for goods that have none of a maker, from the numbers that shops give out themselves. One
 * SKU, one barcode.
 */
export function generateInternalBarcode(sku: string): string {
  const code = normalizeProductCode(sku);
  if (!code) throw new Error('Generate or enter an SKU first.');
  let first = 2166136261;
  let second = 2246822519;
  Array.from(code, (letter) => letter.charCodeAt(0)).forEach((letter, index) => {
    first = Math.imul(first ^ letter, 16777619);
    second = Math.imul(second ^ (letter + index), 3266489917);
  });
  const fiveDigits = (hash: number) => String((hash >>> 0) % 100000).padStart(5, '0');
  const body = `29${fiveDigits(first)}${fiveDigits(second)}`;
  return `${body}${checkDigit(body)}`;
}

/** No maker prints numbers that begin like these. */
export const isInternalBarcode = (barcode: string | undefined): boolean => /^29\d{11}$/.test(barcode ?? '');

/**
 * Whether the app has made up the SKU. Such a one says no more than the name does, and the number behind it only in which order a
 * branch has typed in its goods. The name may have changed since.
 */
export function isMadeSku(sku: string | undefined, { name, brand }: ProductIdentity): boolean {
  const [first, second = ''] = normalizeProductCode(sku).split('-');
  if (first === brandPart([])) return true;
  return first === brandPart(toWords(brand)) && toWords(name).some((word) => word.startsWith(second || '-'));
}

/** True for a SKU that no person would have chosen. */
export function isGeneratedOrOpaqueSku(sku: string | undefined): boolean {
  const code = normalizeProductCode(sku);
  return /^(\d{6,}|(SKU|PROD|PRODUCT|ITEM)-?[A-Z0-9]{5,}|PROD-[A-Z0-9-]+)?$/.test(code);
}

/** Scanners and makers disagree about one leading zero: what a scanned barcode may be stored as, likeliest first. */
export function barcodeForms(scanned: string): string[] {
  const code = normalizeProductCode(scanned);
  if (!/^\d+$/.test(code)) return code ? [code] : [];
  return code.startsWith('0') ? [code, code.slice(1), `0${code}`] : [code, `0${code}`];
}

/** A size without a code of its own shows its product's. Scanned, that one sells the product, at its price. */
export function ownCode(item: Pick<CatalogItem, CodeKind | 'sizeOf'>, kind: CodeKind): string | undefined {
  const code = item[kind]?.trim();
  return code === item.sizeOf?.[kind]?.trim() ? undefined : code || undefined;
}
