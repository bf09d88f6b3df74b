/** What a device that the owner connects becomes. */
export const DEVICE_SEAT_TYPES = [
  'owner_pos',
  'cashier_pos',
  'order_taker',
  'kitchen_display',
  'customer_queue_display',
  'rider',
] as const;

export type DeviceSeatType = (typeof DEVICE_SEAT_TYPES)[number];
