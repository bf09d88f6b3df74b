/** The kinds of seats that a device can have which the owner connects. */
export const DEVICE_SEAT_TYPES = [
  'owner_pos',
  'cashier_pos',
  'order_taker',
  'kitchen_display',
  'customer_queue_display',
  'rider',
] as const;

export type DeviceSeatType = (typeof DEVICE_SEAT_TYPES)[number];
