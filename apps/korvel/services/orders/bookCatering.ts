import type { SalePlace } from '@/apps/korvel/offline/pos/types';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import type { SettledSale } from '@/apps/korvel/services/sales/settlement';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { readAmount } from '@/platform/values/money';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { payPart } from './bills/payPart';
import type { CateringBooking } from './cateringBooking';
import { type CateringForm, contentOfForm } from './cateringForm';
import { cateringWorkspaceService } from './cateringWorkspaceService';

/**
 * Adds the client: somebody on file, else a new customer. People who may add none book all the same, under
 * the name alone.
 */
async function withClient({ businessId, branchId }: SalePlace, form: CateringForm): Promise<CateringForm> {
  if (form.customerId) return form;
  const { phone, email, contactPerson, clientName: customerName, isSomebodyElse } = form;
  const mayAdd = await requireRight('customers.manage').then(
    () => true,
    () => false,
  );
  if (!mayAdd) return form;
  const { id } = await customerService.findOrCreateCustomer({
    businessId,
    branchId,
    customerName,
    isSomebodyElse,
    ...(phone.trim() && { phone: phone.trim() }),
    ...(email.trim() && { email: email.trim() }),
    notes: contactPerson.trim()
      ? sayOnPaper('Primary contact: {name}', { name: contactPerson.trim() })
      : sayOnPaper('Added from Catering Booking'),
  });
  return { ...form, customerId: id };
}

/** A new booking. The same form books once, however often it is sent. */
export const bookCatering = async (
  place: SalePlace,
  id: string,
  form: CateringForm,
): Promise<CateringBooking> => {
  const { businessId, branchId, businessVertical: vertical } = place;
  const content = contentOfForm(await withClient(place, form));
  return cateringWorkspaceService.create({ businessId, branchId, vertical, id, ...content });
};

/** Stores the changes of the form, on top of what others have changed meanwhile. */
export const changeCatering = async (
  place: SalePlace,
  booking: CateringBooking,
  { before, after }: { before: CateringForm; after: CateringForm },
) => {
  const { businessId, branchId } = place;
  const form = after.clientName === before.clientName ? after : await withClient(place, after);
  return cateringWorkspaceService.reviseBooking({
    businessId,
    branchId,
    orderId: booking.id,
    ...contentOfForm(form),
    before: contentOfForm(before),
  });
};

/** The money that a client leaves with the booking. Refused, it leaves the booking as it is. */
export const takeDownPayment = (
  place: SalePlace,
  { id: orderId }: Pick<CateringBooking, 'id'>,
  { deposit, method, reference }: Pick<CateringForm, 'deposit' | 'method' | 'reference'>,
): Promise<SettledSale> => {
  const amount = readAmount(deposit);
  const tender = { method, amount, referenceNumber: reference.trim() || undefined };
  const { businessId, branchId } = place;
  return payPart(
    { businessId, branchId, orderId },
    { share: amount, key: `catering:${orderId}:deposit`, payment: { payments: [tender], tendered: amount } },
    place,
  );
};
