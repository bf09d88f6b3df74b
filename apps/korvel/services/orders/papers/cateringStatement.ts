import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import type { CateringBooking } from '@/apps/korvel/services/orders/cateringBooking';
import { exportHtmlPdf } from '@/apps/korvel/services/printing/tableExports';
import { printBluetoothText } from '@/apps/korvel/services/printing/thermal/bluetoothPrinter';
import { getBranchReceiptProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { roundMoney } from '@/platform/values/money';
import { sayOnPaper as say } from '@/platform/values/sayOnPaper';
import {
  clockOnPaper,
  dayOnPaper,
  momentOnPaper,
  type OrderPaper,
  orderPaperHtml,
  orderSlipText,
} from './orderPaper';

/** A statement while something is owed, a receipt once all of it is paid. */
function paperOf(booking: CateringBooking): OrderPaper {
  const { pax = 0, pricePerPax = 0, servingStartTime, servingEndTime, balanceDue } = booking;
  const isOwed = balanceDue > 0;
  const times = [servingStartTime, servingEndTime].filter(Boolean).map((time) => clockOnPaper(time));
  return {
    businessId: booking.businessId,
    branchId: booking.branchId,
    id: booking.id,
    kind: 'catering',
    title: say(isOwed ? 'Catering Billing Statement' : 'Catering Sales Receipt'),
    slipTitle: say(isOwed ? 'Catering Billing Statement' : 'Catering Sales Receipt').toUpperCase(),
    number: booking.bookingNumber,
    customerName: booking.clientName,
    customerPhone: booking.customerPhone,
    facts: [
      { label: 'Event', value: booking.eventType },
      { label: 'Event date', value: dayOnPaper(booking.eventDate) },
      { label: 'Serving time', value: times.join(' – ') },
      { label: 'Venue', value: booking.venue },
      { label: 'Guests', value: String(pax) },
      { label: 'Kitchen auto-send', value: momentOnPaper(booking.kitchenPrepAt), isOnSlip: false },
    ],
    lines: [
      {
        name: say('Catering package'),
        quantity: pax,
        unit: say('guests'),
        price: pricePerPax,
        amount: roundMoney(pax * pricePerPax),
      },
      ...booking.additionalFees.map(({ label, mode, amount }) => {
        const quantity = mode === 'per_pax' ? pax : 1;
        const unit = mode === 'per_pax' ? say('guests') : '';
        return { name: label, quantity, unit, price: amount, amount: roundMoney(quantity * amount) };
      }),
    ],
    total: booking.grandTotal,
    returned: booking.returnedWorth,
    paid: booking.amountPaid,
    balance: balanceDue,
    menu: booking.menuSelections.map(({ name }) => name),
    payments: booking.payments,
    notes: booking.note,
  };
}

const profileOf = ({ businessId, branchId }: CateringBooking) =>
  getBranchReceiptProfile(businessId, branchId);

export const buildCateringBillingStatementHtml = (
  booking: CateringBooking,
  profile: Partial<BusinessProfile>,
): string => orderPaperHtml(paperOf(booking), profile);

export const buildCateringBillingThermalText = (
  booking: CateringBooking,
  profile: Partial<BusinessProfile>,
  columns: number,
): string => orderSlipText(paperOf(booking), profile, columns);

/** Makes the statement, to be looked at before it is printed. */
export const cateringStatementOf = async (
  booking: CateringBooking,
): Promise<{ title: string; html: string }> => ({
  title: paperOf(booking).title,
  html: buildCateringBillingStatementHtml(booking, await profileOf(booking)),
});

export const shareCateringBillingStatement = async (booking: CateringBooking): Promise<void> =>
  exportHtmlPdf(
    `catering-statement-${booking.bookingNumber}`,
    buildCateringBillingStatementHtml(booking, await profileOf(booking)),
  );

export const printCateringBillingThermal = async (
  booking: CateringBooking,
  columns: number,
): Promise<unknown> =>
  printBluetoothText(buildCateringBillingThermalText(booking, await profileOf(booking), columns));
