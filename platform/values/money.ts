/** Totals and settlements agree when they differ by no more than this. */
export const MONEY_TOLERANCE = 0.01;
/** Split allocations, the drawer and remittances: one centavo apart is already a difference. */
export const CENTAVO_TOLERANCE = 0.009;

// Adding 0 turns the -0 of a tiny negative amount into 0, which would otherwise print as "-0.00".
export const roundMoney = (amount: number): number => Math.round(amount * 100) / 100 + 0;

/** For running sums: an amount that the binary form holds a hair below a half centavo still goes up. */
export const roundMoneyHalfUp = (amount: number): number => Math.round((amount + 2 ** -52) * 100) / 100 + 0;

/** Of a price and a quantity, as the cloud has it: 9.50 × 0.95 are 9.025, which the binary form holds a hair below. */
export const roundProduct = (price: number, quantity: number): number =>
  Math.round(Number((price * quantity * 100).toPrecision(13))) / 100;

export const isSameMoney = (a: number, b: number, tolerance = MONEY_TOLERANCE): boolean =>
  Math.abs(roundMoney(a) - roundMoney(b)) <= tolerance;

const grouped = new Intl.NumberFormat('en-PH', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** "1,234.50"; whatever is not a finite number shows as 0. */
export const formatAmount = (amount: number): string =>
  grouped.format(Number.isFinite(amount) ? roundMoney(amount) : 0);

/** "₱1,234.50", "−₱20.00" */
export const formatPeso = (amount: number): string =>
  `${roundMoney(amount) < 0 ? '−' : ''}₱${formatAmount(Math.abs(amount))}`;

/** "PHP 1234.50": receipt printers have no peso sign, and narrow paper no room for grouping. */
export const formatThermalPeso = (amount: number): string =>
  `PHP ${(Number.isFinite(amount) ? roundMoney(amount) : 0).toFixed(2)}`;

const AN_AMOUNT = /^-?(?=.*\d)(\d*|\d{1,3}(,\d{3})+)(\.\d*)?$/;

/**
 * What somebody has typed: "1250.5", "1,250.50", "₱1,250". Nothing is 0, and what isn't wholly a number is none: of "1,25",
 * "12 50" or "5k" nobody knows how much was meant.
 */
export const readAmount = (text: string): number => {
  const typed = text.trim().replace(/^₱\s*/, '');
  if (!typed) return 0;
  return AN_AMOUNT.test(typed) ? Number(typed.replaceAll(',', '')) : Number.NaN;
};

/** As a person would type it: 100, 12.50. */
export const writeAmount = (amount: number): string => amount.toFixed(2).replace(/\.00$/, '');
