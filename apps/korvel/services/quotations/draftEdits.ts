import { GENERAL_JOB } from '@/apps/korvel/offline/orders/quotations/jobOnPaper';
import type {
  PlenboDiscount,
  PlenboQuotation,
  PlenboQuotationGroup,
  PlenboQuotationLine,
} from '@/apps/korvel/offline/orders/quotations/quotation';
import { totalsOf } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import type { PosProductShell } from '@/apps/korvel/services/pos/posCatalog';
import { readAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';

// These functions are what somebody does to a quotation while they write it. Each answers a new one.

type Groups = Pick<PlenboQuotation, 'groups'>;
const NO_DISCOUNT: PlenboDiscount = { value: 0 };
const MOST_PESOS = Number.MAX_SAFE_INTEGER;

const nextPlace = (items: ReadonlyArray<{ sortOrder: number }>) =>
  Math.max(-1, ...items.map(({ sortOrder }) => sortOrder)) + 1;

export type GroupFields = Partial<Omit<PlenboQuotationGroup, 'id' | 'lines' | 'sortOrder'>>;

export const newGroup = (
  groups: readonly PlenboQuotationGroup[],
  fields: GroupFields = {},
): PlenboQuotationGroup => ({
  type: 'equipment',
  name: 'New Equipment / Job',
  discount: NO_DISCOUNT,
  ...fields,
  id: newUuid(),
  sortOrder: nextPlace(groups),
  lines: [],
});

export const generalGroup = () => newGroup([], { name: GENERAL_JOB });

export type LineFields = Omit<PlenboQuotationLine, 'id' | 'groupId' | 'sortOrder' | 'discount' | 'quantity'>;

/** Reads a price. A text that is none costs nothing. */
export const readPrice = (typed: string): number => Math.max(0, readAmount(typed) || 0);

/** The facts that a line needs of its goods. */
export type Quotable = Pick<PosProductShell, 'id' | 'name' | 'details' | 'unit' | 'price' | 'itemKind'>;

/** The packs that have a price of their own at the till, and what each holds: farms ask what a sack of feeds is. */
export const packsOf = ({ wholesaleTiers = [] }: Pick<PosProductShell, 'wholesaleTiers'>) =>
  wholesaleTiers.flatMap(({ unitLabel: unit, minQuantity, unitPrice: price, baseUnitQuantity: holds = 1 }) =>
    unit && minQuantity <= 1 ? [{ unit, price, holds }] : [],
  );

/** The customer signs for "Power Sprayer PS-30", and not for any of the sprayers. */
export const catalogLine = ({ id, name, details = '', unit, price, itemKind }: Quotable): LineFields => ({
  catalogItemId: id,
  lineType: itemKind === 'service' ? 'service' : 'product',
  description: [name, ...details.split(' · ')].filter(Boolean).join(' '),
  unit,
  finalUnitPrice: price,
});

export const serviceFeeLine = (service: string, price: string): LineFields => ({
  lineType: 'service',
  description: service.trim() ? `Service Fee — ${service.trim()}` : 'Service Fee',
  unit: 'service',
  finalUnitPrice: readPrice(price),
});

export const customLine = (description: string, price: string): LineFields => ({
  lineType: 'custom',
  description: description.trim(),
  unit: 'unit',
  finalUnitPrice: readPrice(price),
});

export const noteLine = (text: string): LineFields => ({
  lineType: 'note',
  description: text.trim(),
  finalUnitPrice: 0,
});

/**
 * Adds a line at the end of its group: the chosen one, else the last. What has none is put among the general
 * items.
 */
export function addLine<Q extends Groups>(quotation: Q, groupId: string | undefined, fields: LineFields): Q {
  const { groups } = quotation;
  const target = groups.find(({ id }) => id === groupId) ?? groups.at(-1) ?? generalGroup();
  const line: PlenboQuotationLine = {
    ...fields,
    id: newUuid(),
    groupId: target.id,
    quantity: fields.lineType === 'note' ? 0 : 1,
    discount: NO_DISCOUNT,
    sortOrder: nextPlace(target.lines),
  };
  const changed = { ...target, lines: [...target.lines, line] };
  return {
    ...quotation,
    groups: groups.includes(target) ? groups.map((each) => (each === target ? changed : each)) : [changed],
  };
}

export const changeGroup = <Q extends Groups>(quotation: Q, groupId: string, fields: GroupFields): Q => ({
  ...quotation,
  groups: quotation.groups.map((group) => (group.id === groupId ? { ...group, ...fields } : group)),
});

export const removeGroup = <Q extends Groups>(quotation: Q, groupId: string): Q => ({
  ...quotation,
  groups: quotation.groups.filter(({ id }) => id !== groupId),
});

function changeLines<Q extends Groups>(
  quotation: Q,
  change: (line: PlenboQuotationLine) => PlenboQuotationLine | undefined,
): Q {
  return {
    ...quotation,
    groups: quotation.groups.map((group) => ({
      ...group,
      lines: group.lines.flatMap((line) => change(line) ?? []),
    })),
  };
}

export const changeLine = <Q extends Groups>(
  quotation: Q,
  lineId: string,
  fields: Partial<PlenboQuotationLine>,
): Q => changeLines(quotation, (line) => (line.id === lineId ? { ...line, ...fields } : line));

/** Whole ones. None of it removes the line. */
export function setWholeQuantity<Q extends Groups>(quotation: Q, lineId: string, asked: number): Q {
  const quantity = Math.trunc(asked) || 0;
  return changeLines(quotation, (line) => {
    if (line.id !== lineId) return line;
    return quantity > 0 ? { ...line, quantity } : undefined;
  });
}

/** Somebody may have written halves before, or another app has. Its sums follow. */
export function inWholeQuantities<Q extends Parameters<typeof totalsOf>[0]>(quotation: Q): Q {
  const isWhole = ({ lineType, quantity }: PlenboQuotationLine) =>
    lineType === 'note' || (Number.isInteger(quantity) && quantity > 0);
  if (quotation.groups.every(({ lines }) => lines.every(isWhole))) return quotation;
  const whole = changeLines(quotation, (line) => {
    if (isWhole(line)) return line;
    const quantity = Math.floor(line.quantity + 0.5);
    return quantity > 0 ? { ...line, quantity } : undefined;
  });
  return { ...whole, totals: totalsOf(whole) };
}

export function readDiscount(type: 'fixed' | 'percent', typed: string): PlenboDiscount {
  const value = readPrice(typed);
  return { type, value: Math.min(value, type === 'percent' ? 100 : MOST_PESOS) };
}

/** The steps of writing a quotation, in their order. */
export const BUILDER_STEPS = ['Customer', 'Job', 'Items', 'Terms', 'Review'] as const;

/**
 * Answers the step to which somebody gets who asks for one: no further than what is written already allows,
 * with what is missing.
 */
export function openStep(
  { groups }: Groups,
  hasCustomer: boolean,
  asked: number,
): { step: number; notice?: string } {
  const step = Math.min(BUILDER_STEPS.length - 1, Math.max(0, asked));
  if (step > 0 && !hasCustomer) {
    return {
      step: 0,
      notice: 'Choose a customer first. The quotation continues here without opening another screen.',
    };
  }
  if (step > 1 && groups.length === 0) {
    return { step: 1, notice: 'Add the equipment or job before adding its items and services.' };
  }
  if (step > 2 && groups.every(({ lines }) => lines.length === 0)) {
    return { step: 2, notice: 'Add at least one item or service before setting terms and reviewing.' };
  }
  return { step };
}
