import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';
import { movedAlong, philippineBusinessDate } from '@/platform/values/businessDate';
import { roundMoney } from '@/platform/values/money';
import type { AdvanceOrder } from './advanceOrder';

/** The times that the cashier enters for an order for another day. */
export interface AdvanceSchedule {
  /** "YYYY-MM-DD" and "HH:MM". */
  readyDate: string;
  readyTime: string;
  /** When the kitchen starts; absent: an hour before. */
  prepDate?: string;
  prepTime?: string;
  fulfillmentType: 'pickup' | 'delivery';
  deliveryAddress: string;
  deposit: number;
}

/** Nobody eats an order for another day at a table: charges for the tables alone are not owed for it. */
export const orderTypeOfAdvance = ({
  fulfillmentType,
}: Pick<AdvanceSchedule, 'fulfillmentType'>): 'take_out' | 'delivery' =>
  fulfillmentType === 'delivery' ? 'delivery' : 'take_out';

export type AdvanceOrderDetails = Pick<
  AdvanceOrder,
  'readyAt' | 'kitchenPrepAt' | 'fulfillmentType' | 'deliveryAddress'
> & { depositAmount: number };

const HOUR_MS = 60 * 60 * 1000;
const PHILIPPINE_OFFSET_MS = 8 * HOUR_MS;

/** Answers a moment in the business's time, whatever the device's. */
const instantOf = (date: string, time: string) => `${date}T${time}:00+08:00`;
const partsOf = (instant: number): [date: string, time: string] => {
  const text = new Date(instant + PHILIPPINE_OFFSET_MS).toISOString();
  return [text.slice(0, 10), text.slice(11, 16)];
};

/** Makes the schedule that a new order begins with, which is for tomorrow. */
export const newSchedule = (today = philippineBusinessDate()): AdvanceSchedule => ({
  readyDate: philippineBusinessDate(Date.parse(instantOf(today, '12:00')) + 24 * HOUR_MS),
  readyTime: '10:00',
  fulfillmentType: 'pickup',
  deliveryAddress: '',
  deposit: 0,
});

/** The start of the preparation, as the cashier sees it. */
export function prepOf({ readyDate, readyTime, prepDate, prepTime }: AdvanceSchedule) {
  const usual = Date.parse(instantOf(readyDate, readyTime)) - HOUR_MS;
  const [date, time] = Number.isNaN(usual) ? ['', ''] : partsOf(usual);
  return { prepDate: prepDate ?? date, prepTime: prepTime ?? time };
}

/** Moves the order to another day. A start that somebody has chosen for the kitchen moves along. */
export const onDay = ({ readyDate: before, prepDate }: AdvanceSchedule, readyDate: string) => ({
  readyDate,
  prepDate: prepDate && movedAlong(prepDate, before, readyDate),
});

export const scheduleOf = (order: AdvanceOrder): AdvanceSchedule => {
  const [readyDate, readyTime] = partsOf(Date.parse(order.readyAt));
  const prep = Date.parse(order.kitchenPrepAt ?? '');
  // The usual start, an hour before, is left out: it follows when the order is moved.
  const isUsual = prep === Date.parse(order.readyAt) - HOUR_MS;
  const [prepDate, prepTime] = isUsual || Number.isNaN(prep) ? [] : partsOf(prep);
  const { fulfillmentType, deliveryAddress = '' } = order;
  return { readyDate, readyTime, prepDate, prepTime, fulfillmentType, deliveryAddress, deposit: 0 };
};

/** The order's details, or what is still missing, in the words that the cashier reads. */
export function readSchedule(
  schedule: AdvanceSchedule,
  {
    vertical,
    total,
    hasCustomer,
    mayBeOver = false,
  }: {
    vertical: BusinessVerticalId;
    total: number;
    hasCustomer: boolean;
    /** Set where the order was taken for a day that may have passed by now. */
    mayBeOver?: boolean;
  },
): AdvanceOrderDetails | string {
  const { readyDate, readyTime, fulfillmentType, deposit } = schedule;
  if (!hasCustomer) return 'Choose the customer receiving this advance order.';
  const readyAt = instantOf(readyDate, readyTime);
  const isOver = !mayBeOver && readyDate < philippineBusinessDate();
  if (Number.isNaN(Date.parse(readyAt)) || isOver) {
    return 'Choose today or a future fulfillment date.';
  }
  const { prepDate, prepTime } = prepOf(schedule);
  const kitchenPrepAt = isFoodService(vertical) ? instantOf(prepDate, prepTime) : undefined;
  if (kitchenPrepAt && !(Date.parse(kitchenPrepAt) <= Date.parse(readyAt))) {
    return 'Enter a valid kitchen prep time that is on or before the pickup / delivery time.';
  }
  if (roundMoney(deposit) > roundMoney(total)) return 'Deposit cannot exceed the order total.';
  const deliveryAddress = schedule.deliveryAddress.trim() || undefined;
  if (fulfillmentType === 'delivery' && !deliveryAddress) return 'Delivery address is required.';
  return {
    readyAt,
    kitchenPrepAt,
    fulfillmentType,
    deliveryAddress: fulfillmentType === 'delivery' ? deliveryAddress : undefined,
    depositAmount: roundMoney(deposit),
  };
}
