import CircleCheck from 'lucide-react-native/icons/circle-check';
import Droplet from 'lucide-react-native/icons/droplet';
import FileText from 'lucide-react-native/icons/file-text';
import Landmark from 'lucide-react-native/icons/landmark';
import Smartphone from 'lucide-react-native/icons/smartphone';
import Store from 'lucide-react-native/icons/store';
import Truck from 'lucide-react-native/icons/truck';
import Wifi from 'lucide-react-native/icons/wifi';
import Zap from 'lucide-react-native/icons/zap';
import { paidForNothing } from '@/apps/korvel/offline/purchasing/billEntries';
import { type Bill, type BillSection, daysUntilDue } from '@/apps/korvel/services/purchasing/billService';
import { shortPaymentLabel } from '@/apps/korvel/services/purchasing/paymentTexts';
import { fillText } from '@/platform/values/filledText';
import { nearDayText } from '@/platform/values/timeTexts';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { colors } from '@/ui/tokens';

/** The parts of the list in their order. `ink` is dark enough for letters. */
export const SECTIONS: Record<BillSection, { label: string; color: string; ink: string }> = {
  overdue: { label: 'Overdue', color: '#DC2626', ink: '#B91C1C' },
  week: { label: 'This week', color: '#E08A1E', ink: colors.textMuted },
  later: { label: 'Later', color: '#8F7FE0', ink: colors.textMuted },
  paid: { label: 'Paid this month', color: '#0B7A43', ink: colors.textMuted },
  before: { label: 'Paid earlier', color: '#0B7A43', ink: colors.textMuted },
};

export const BILL_CATEGORIES: ReadonlyArray<{ name: string; icon: LineIcon }> = [
  { name: 'Electricity', icon: Zap },
  { name: 'Water', icon: Droplet },
  { name: 'Internet', icon: Wifi },
  { name: 'Phone', icon: Smartphone },
  { name: 'Rent', icon: Store },
  { name: 'Supplier', icon: Truck },
  { name: 'Loan', icon: Landmark },
  { name: 'Taxes and permits', icon: Landmark },
  { name: 'Other', icon: FileText },
];

export const FREQUENCIES: Readonly<Record<string, string>> = {
  weekly: 'Every week',
  monthly: 'Every month',
  quarterly: 'Every three months',
  yearly: 'Every year',
};

const LATE = '#B91C1C';
const SOON = '#9A5200';
const AHEAD = '#1D4FC7';
const DONE = '#0B7A43';

/** How long there is still time, or how late it is. */
export function dueNoteOf(bill: Bill): { label: string; color: string } {
  if (bill.balance < 0 || paidForNothing(bill) > 0) return { label: 'Paid too much', color: SOON };
  if (bill.status === 'cancelled') return { label: 'Cancelled', color: colors.textMuted };
  if (bill.paidAt) return { label: 'Paid', color: DONE };
  const days = daysUntilDue(bill);
  if (days === 0) return { label: 'Due today', color: SOON };
  const [one, many] =
    days > 0 ? ['1 day left', '{count} days left'] : ['1 day overdue', '{count} days overdue'];
  const count = Math.abs(days);
  return {
    label: count === 1 ? one : fillText(many, { count }),
    color: days > 0 ? AHEAD : LATE,
  };
}

export function billDetailOf(bill: Bill, say: (text: string) => string): string | undefined {
  const { billNumber, paidAt, dueDate, entries = [] } = bill;
  const payment = entries.findLast(({ kind }) => kind === 'payment');
  const way = payment ? { paymentMethod: payment.method, cashSource: payment.cashSource } : bill;
  const told = paidAt
    ? [nearDayText(paidAt), say(shortPaymentLabel(way))]
    : [daysUntilDue(bill) > 0 && nearDayText(dueDate)];
  // A supplier sends many.
  return [billNumber, ...told].filter(Boolean).join(' · ') || undefined;
}

export const billIconOf = (bill: Bill) => ({
  icon: bill.paidAt
    ? CircleCheck
    : (BILL_CATEGORIES.find(({ name }) => name === bill.category)?.icon ?? FileText),
  color: dueNoteOf(bill).color,
});
