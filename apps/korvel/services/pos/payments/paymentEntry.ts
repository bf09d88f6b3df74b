import { needsReference, takesCode } from '@/apps/korvel/offline/pos/paymentMethods';
import type {
  DatedCheck,
  DraftPayment,
  PaymentMethodKey,
  PosDiscount,
} from '@/apps/korvel/offline/pos/types';
import { type DebtStanding, dueAfter, overLimitAtTill } from '@/apps/korvel/services/customers/creditRules';
import { lacksIdNumber } from '@/apps/korvel/services/pos/discounts/discountChoice';
import { validateDatedCheck } from '@/apps/korvel/services/sales/rules/datedChecks';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { isEmailAddress } from '@/platform/values/isEmailAddress';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { isPhoneNumber } from '@/platform/values/phoneNumbers';
import { tenderOf } from './cashTender';
import { allocatedOf, type PaymentSelection, paymentsOfSplit, splitStateOf } from './splitPayment';
import { type StaffPayrollSelection, staffPaymentOf } from './staffMeals';

/** The contact of whoever owes a sale; what is absent is as on file. */
export interface DebtorEntry {
  phone?: string;
  /** How to reach them was asked when they were put on file a moment ago: what was left empty is not asked again. */
  wasAsked?: true;
  /** The debtor has no phone, and no reminders reach them. Absent: whoever owed without one before does. */
  hasNoPhone?: boolean;
  email?: string;
  dueDate?: string;
}

/** How a customer pays, as far as the cashier has entered it. */
export interface PaymentEntry {
  method: PaymentMethodKey;
  /** The cash as it was typed. Absent: exactly what is due, also when something is added meanwhile. */
  cash?: string;
  reference: string;
  check: Pick<DatedCheck, 'bank' | 'date' | 'notes'>;
  /** Absent: one tender pays all of it. */
  rows?: PaymentSelection[];
  /** Typed for the customer who owes it: the next one is somebody else. */
  debtor?: DebtorEntry;
  /** Their next wage pays, instead of the method. */
  staff?: StaffPayrollSelection;
}

export const newPaymentEntry = (): PaymentEntry => ({
  method: 'cash',
  reference: '',
  check: { bank: '', date: philippineBusinessDate() },
});

/** The facts about what a payment is for. */
export interface PaymentSituation {
  due: number;
  discount?: PosDiscount;
  customer?: { phone?: string; email?: string };
  /** The debt and limit of the customer. */
  standing?: DebtStanding;
  /** Days until utang has to be paid. */
  creditTermDays: number;
  /** Hardware stores take checks for later days. */
  withDatedChecks?: boolean;
  /** Set when it is to be delivered, and nobody has said where. */
  lacksPlace?: boolean;
  lacksPatient?: boolean;
  /** The patient has a visit today for what is in the cart: sold by itself, it would be asked for again. */
  lacksVisit?: boolean;
  /** Somebody buys a plan, and the door would not know who. */
  lacksMember?: boolean;
  /** The service that nobody is down for. */
  unassignedService?: string;
}

export interface UtangTerms {
  /** Empty: told to have none. Absent: as on file. */
  phone?: string;
  email?: string;
  dueDate: string;
}

/**
 * Something that has to be entered before the money is taken, and where that is done. Without `at`, it is in
 * sight.
 */
export interface Missing {
  problem: string;
  /**
   * The problem stands where it is typed: said once more, it would move the keys under a thumb that is
   * typing.
   */
  isSaid?: true;
  at?: 'customer' | 'visit' | 'order' | 'discount' | 'technician';
}

export interface ReadyPayment {
  payments: DraftPayment[];
  tendered: number;
  utang?: UtangTerms;
}

export const isOnUtang = ({ method, rows }: PaymentEntry): boolean =>
  rows ? rows.some((row) => row.method === 'utang') : method === 'utang';

/** Answers the part that goes on utang, in pesos. */
export const utangPartOf = ({ method, rows }: PaymentEntry, due: number): number =>
  rows ? allocatedOf(rows.filter((row) => row.method === 'utang')) : method === 'utang' ? due : 0;

export const hasNoPhone = (
  { debtor = {} }: PaymentEntry,
  { customer, standing }: PaymentSituation,
): boolean =>
  debtor.hasNoPhone ?? Boolean((standing?.isKnown || debtor.wasAsked) && !customer?.phone && !debtor.phone);

export const utangTermsOf = ({ debtor = {} }: PaymentEntry, situation: PaymentSituation): UtangTerms => ({
  phone: debtor.hasNoPhone ? '' : (debtor.phone ?? situation.customer?.phone)?.trim() || undefined,
  email: (debtor.email ?? situation.customer?.email ?? '').trim() || undefined,
  dueDate: debtor.dueDate ?? dueAfter(situation),
});

function missingOfUtang(
  entry: PaymentEntry,
  terms: UtangTerms,
  situation: PaymentSituation,
): Missing | undefined {
  const { customer, standing, due } = situation;
  if (!customer) return { problem: 'Utang needs a customer.', at: 'customer' };
  const problem = standing && overLimitAtTill(standing, utangPartOf(entry, due));
  if (problem) return { problem };
  if (!hasNoPhone(entry, situation) && !isPhoneNumber(terms.phone)) {
    return { problem: 'A valid phone number is required for Utang reminders.' };
  }
  if (terms.email && !isEmailAddress(terms.email)) {
    return { problem: 'Enter a valid email address or leave it blank.' };
  }
  return terms.dueDate < philippineBusinessDate()
    ? { problem: 'Choose today or a future payment date to continue.' }
    : undefined;
}

/** Finds what the settlement would refuse, while it can still be entered. */
function missingOfChecks(
  payments: readonly DraftPayment[],
  customer: PaymentSituation['customer'],
): Missing | undefined {
  const checks = payments.flatMap(({ check }) => check ?? []);
  try {
    for (const check of checks) validateDatedCheck(check);
  } catch (error) {
    return { problem: (error as Error).message };
  }
  return checks.length > 0 && !customer
    ? { problem: 'Attach the customer for dated check receivables.', at: 'customer' }
    : undefined;
}

const NOT_ENOUGH_CASH: Missing = { problem: 'The cash does not cover the amount due.', isSaid: true };

/** The part of a split payment that is paid in cash. */
export const cashPartOf = (rows: readonly PaymentSelection[]): number =>
  allocatedOf(rows.filter(({ method }) => method === 'cash'));

/** The customer hands over bills, also for a part: what they get back has to be said. */
export const readCash = ({ cash }: PaymentEntry, due: number) =>
  tenderOf(due, 'cash', cash ?? due.toFixed(2));

/** The payment as it can be settled, or what is still missing, in the words that the cashier reads. */
export function readPayment(entry: PaymentEntry, situation: PaymentSituation): ReadyPayment | Missing {
  const { method, reference, rows, check } = entry;
  const { due, discount, withDatedChecks = false } = situation;
  if (situation.lacksPatient) return { problem: 'Choose the patient first.', at: 'customer' };
  if (situation.lacksVisit) {
    return { problem: 'They have a visit for this today.', at: 'visit' };
  }
  if (situation.lacksMember) {
    return { problem: 'Choose who the plan is for: the door asks for them.', at: 'customer' };
  }
  const { unassignedService: name } = situation;
  if (name) {
    const problem = fillText('Assign a technician to {name} before completing this sale.', { name });
    return { problem, at: 'technician' };
  }
  if (situation.lacksPlace) {
    return { problem: 'Delivery address and contact number are required.', at: 'order' };
  }
  if (lacksIdNumber(discount)) {
    return { problem: 'ID number required for this discount.', at: 'discount' };
  }
  if (due < 0) {
    const problem = fillText(
      '{amount} more was paid ahead than this costs. Void the receipt of the deposit, then open the order again.',
      { amount: formatPeso(-due) },
    );
    return { problem };
  }
  const terms = isOnUtang(entry) ? utangTermsOf(entry, situation) : undefined;
  const missing = terms && missingOfUtang(entry, terms, situation);
  if (missing) return missing;
  if (rows) {
    const state = splitStateOf(rows, due);
    if (state === 'needs_reference') return { problem: 'Add every check/wallet reference.' };
    if (state === 'not_allocated') return { problem: 'The amounts do not add up to what is due.' };
    const inCash = cashPartOf(rows);
    const cash = readCash(entry, inCash);
    if (inCash > 0 && !cash.canConfirm) return NOT_ENOUGH_CASH;
    const tendered = roundMoney(due + Math.max(0, cash.change));
    const payments = paymentsOfSplit(rows, due);
    return missingOfChecks(payments, situation.customer) ?? { payments, tendered, utang: terms };
  }
  if (entry.staff) return { payments: [staffPaymentOf(entry.staff, due)], tendered: due };
  const tender = method === 'cash' ? readCash(entry, due) : tenderOf(due, method, '');
  if (!tender.canConfirm) return NOT_ENOUGH_CASH;
  const referenceNumber = reference.trim() || undefined;
  if (needsReference(method) && !referenceNumber) {
    if (takesCode(method)) return { problem: 'Enter the code.' };
    return { problem: method === 'check' ? 'Enter the check number.' : 'Enter the reference number.' };
  }
  const payment: DraftPayment = { method, amount: due, referenceNumber };
  if (method === 'check' && withDatedChecks) payment.check = { ...check, status: 'pending' };
  return (
    missingOfChecks([payment], situation.customer) ?? {
      payments: [payment],
      tendered: tender.tendered,
      utang: terms,
    }
  );
}
