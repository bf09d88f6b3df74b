import type { Additions, NewItem } from '@/apps/korvel/offline/orders/addItems';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Change, Order, OrderLine } from '@/apps/korvel/offline/orders/records';
import { type OperationalOrder, operationalOrderOf } from './operationalOrder';
import type { GivenDetails } from './orderCart';

export interface CateringFee {
  id: string;
  label: string;
  /** "per_pax": for each guest. */
  mode: 'per_pax' | 'overall';
  amount: number;
}

/** Chosen for the package: by itself it costs nothing. */
export type CateringDish = Pick<OrderLine, 'catalogItemId' | 'productId' | 'name'> &
  Partial<Pick<OrderLine, 'variantId' | 'itemKind' | 'inventoryPolicy'>>;

export interface CateringContent {
  details: GivenDetails;
  additionalFees?: readonly CateringFee[];
  menuSelections?: readonly CateringDish[];
}

/** An event at a price for each guest. Read from its order and stored by nobody. */
export interface CateringBooking extends Omit<OperationalOrder, 'status'> {
  bookingNumber: string;
  clientName: string;
  status: 'draft' | 'ready' | 'completed' | 'cancelled';
  kitchenDispatchState?: 'scheduled' | 'sent' | 'failed' | 'cancelled';
  grandTotal: number;
  menuSelections: CateringDish[];
}

function dispatchStateOf(order: Order): CateringBooking['kitchenDispatchState'] {
  const { isCancelled, details } = readOrder(order);
  if (isCancelled) return 'cancelled';
  if (order.sends.length > 0) return 'sent';
  if (details.kitchenError) return 'failed';
  return details.kitchenPrepAt ? 'scheduled' : undefined;
}

export function cateringBookingOf(order: Order): CateringBooking {
  const view = operationalOrderOf(order);
  const { details, isCancelled, standing } = readOrder(order);
  const { stage } = details;
  const status = stage === 'ready' || stage === 'completed' ? stage : 'draft';
  return {
    ...view,
    bookingNumber: view.orderNumber,
    clientName: view.customerName ?? '',
    status: isCancelled ? 'cancelled' : status,
    kitchenDispatchState: dispatchStateOf(order),
    grandTotal: view.total,
    menuSelections: standing.flatMap(({ line }) => (line.perGuest ? line : [])),
  };
}

type Line = NewItem<OrderLine>;

const dishLineOf = (dish: CateringDish): Line => ({
  itemKind: 'menu_item',
  inventoryPolicy: 'none',
  ...dish,
  quantity: 1,
  unitPrice: 0,
  perGuest: true,
  station: 'kitchen',
});

/** The kitchen hears of an event whose menu is still open, too. */
const openMenu = ({ customerName, eventType }: GivenDetails): Line => ({
  ...dishLineOf({
    catalogItemId: 'catering',
    productId: 'catering',
    name: [customerName, eventType].filter(Boolean).join(' · '),
  }),
  perGuest: undefined,
});

const feeLineOf = ({ id, label, mode, amount }: CateringFee): Line => ({
  catalogItemId: id,
  productId: id,
  name: label,
  quantity: 1,
  unitPrice: Math.max(0, amount),
  perGuest: mode === 'per_pax' ? true : undefined,
  charge: { id, label, amount: Math.max(0, amount) },
});

const matterOf = ({ catalogItemId, variantId, charge, perGuest }: Line) =>
  JSON.stringify([catalogItemId, variantId, charge?.label, charge?.amount, perGuest]);

/** What makes the booking's menu and fees these. What is not given stays. */
export function contentToAdd(order: Order, content: CateringContent): Additions {
  const { menuSelections, additionalFees } = content;
  const dishes = menuSelections?.length === 0 ? [openMenu(content.details)] : menuSelections?.map(dishLineOf);
  const wanted = [...(dishes ?? []), ...(additionalFees?.map(feeLineOf) ?? [])];
  const known = readOrder(order).lines.filter(
    ({ isCancelled, line }) => !isCancelled && (line.charge ? additionalFees : menuSelections),
  );
  const gone = known.filter(({ line }) => !wanted.some((each) => matterOf(each) === matterOf(line)));
  const changes: Array<NewItem<Change>> =
    gone.length > 0 ? [{ of: gone.map(({ place }) => place), set: { cancelled: true } }] : [];
  return {
    lines: wanted.filter((line) => !known.some((each) => matterOf(each.line) === matterOf(line))),
    changes,
  };
}
