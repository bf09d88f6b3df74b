import { expiryDay, isExpired } from '@/apps/korvel/offline/inventory/inventoryExpiry';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { TextField, type TextFieldProps } from '@/ui/forms/TextField';

/**
 * Takes an expiry as it stands on the box: in a calendar, "11/2027" is no day that one could press. Says below as which day it
 * was read.
 */
export function ExpiryField({ value = '', ...field }: Omit<TextFieldProps, 'hint'>) {
  const day = expiryDay(value);
  const hint = day && fillText(isExpired(day) ? 'Expired {date}' : 'Expires {date}', { date: dayText(day) });
  return <TextField value={value} hint={hint} {...field} />;
}
