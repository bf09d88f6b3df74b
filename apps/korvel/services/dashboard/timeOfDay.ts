export type TimeOfDay = 'morning' | 'afternoon' | 'evening';

/** Answers the time of day by the hour on the device's clock. */
export function timeOfDayAt(hour: number): TimeOfDay {
  if (hour >= 5 && hour < 12) return 'morning';
  return hour >= 12 && hour < 17 ? 'afternoon' : 'evening';
}
