/*
 * Checks the edits made to a quotation draft, from the first added line to the step a writer may
 * open. The edits answer new quotations, so the tests can share the blank draft and the one-line
 * hose draft without resetting them. Only the halves test adds tax and discount fields, because
 * totals are worked out there.
 */
import type { PlenboQuotationGroup } from '@/apps/korvel/offline/orders/quotations/quotation';
import { totalsOf } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import {
  addLine,
  catalogLine,
  customLine,
  inWholeQuantities,
  newGroup,
  openStep,
  readDiscount,
  readPrice,
  serviceFeeLine,
  setWholeQuantity,
} from './draftEdits';

const blank = { groups: [] as PlenboQuotationGroup[] };
const hose = addLine(blank, undefined, customLine(' Hose ', '1,250.50'));
const lineOf = ({ groups }: typeof blank) => groups[0]?.lines[0];
/**
 * Puts the quantity straight into the lines, since setWholeQuantity would cut a fraction before
 * the test could use it.
 */
const withQuantity = (quantity: number) => ({
  taxMode: 'non_vat' as const,
  taxRate: 0,
  documentDiscount: { value: 0 },
  groups: hose.groups.map((group) => ({
    ...group,
    lines: group.lines.map((line) => ({ ...line, quantity })),
  })),
});

test('the first line makes a place for itself, and the next go where somebody writes', () => {
  expect(hose.groups).toMatchObject([
    {
      name: 'General Items / Services',
      lines: [{ description: 'Hose', finalUnitPrice: 1250.5, quantity: 1, groupId: hose.groups[0]?.id }],
    },
  ]);
  const two = { groups: [...hose.groups, newGroup(hose.groups, { name: 'Pump' })] };
  const firstId = two.groups[0]?.id;
  // Without a group id the line goes to the last group, here Pump.
  expect(addLine(two, undefined, serviceFeeLine('', '')).groups[1]?.lines[0]?.description).toBe(
    'Service Fee',
  );
  expect(addLine(two, firstId, serviceFeeLine('Repair', '')).groups[0]?.lines[1]).toMatchObject({
    description: 'Service Fee — Repair',
    sortOrder: 1,
  });
});

// Halves round up: 2.5 + 0.5 floors to 3. But 0.4 + 0.5 floors to 0, which removes the line and
// leaves a total of 0.
test.each([
  [2.5, 3],
  [0.4, undefined],
  [7, 7],
])('%d of something reads as %p', (written, whole) => {
  const reopened = { ...withQuantity(written), totals: totalsOf(withQuantity(written)) };
  const { totals, ...lines } = inWholeQuantities(reopened);
  expect([lineOf(lines)?.quantity, totals.grandTotal]).toEqual([whole, 1250.5 * (whole ?? 0)]);
});

// Typed quantities are cut, not rounded, so 3.9 gives 3. NaN counts as 0 and removes the line.
test.each([
  [3.9, 3],
  [0, undefined],
  [Number.NaN, undefined],
])('a typed quantity of %d leaves %p', (typed, left) => {
  expect(lineOf(setWholeQuantity(hose, lineOf(hose)?.id ?? '', typed))?.quantity).toBe(left);
});

// Only a percentage stops at 100; a fixed 1,900 stays whole.
test.each([
  ['percent', '150', 100],
  ['fixed', '1,900', 1900],
  ['fixed', '-5', 0],
  ['percent', 'half', 0],
] as const)('a discount of %s "%s" is %d', (type, typed, value) => {
  expect(readDiscount(type, typed)).toEqual({ type, value });
});

test.each([
  ['PS-30', 'Power Sprayer PS-30'],
  ['16 L · Uno · PS-30', 'Power Sprayer 16 L Uno PS-30'],
  [undefined, 'Power Sprayer'],
])('a line names the model that the customer signs for: %s', (details, description) => {
  const sprayer = { id: 'ps', name: 'Power Sprayer', unit: 'pc', price: 900, itemKind: undefined };
  expect(catalogLine({ ...sprayer, details })).toMatchObject({ description });
});

test('a price below zero costs nothing, and takes nothing off', () => expect(readPrice('-20')).toBe(0));

// Steps count from 0, so 7 is held to 4, the last, and -1 to 0.
test.each([
  ['nobody to write to', blank, false, 4, 0],
  ['no job', blank, true, 3, 1],
  ['a job without a line', { groups: [newGroup([])] }, true, 3, 2],
  ['all that it takes', hose, true, 7, 4],
  ['all that it takes, and back', hose, true, -1, 0],
])('with %s, a step leads no further than it can', (_, quotation, hasCustomer, asked, step) => {
  const opened = openStep(quotation, hasCustomer, asked);
  expect(opened.step).toBe(step);
  // A notice comes only when something is missing, so both hose rows expect none.
  expect(opened.notice === undefined).toBe(quotation === hose);
});
