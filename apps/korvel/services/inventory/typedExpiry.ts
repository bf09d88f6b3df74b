import { isValidInventoryExpiry, writtenExpiry } from '@/apps/korvel/offline/inventory/inventoryExpiry';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

/**
 * Answers what somebody has typed as an expiry, as a batch keeps it: by a day in any other form nobody would
 * be warned.
 */
export function typedExpiry(text = ''): string {
  if (isValidInventoryExpiry(text)) return writtenExpiry(text);
  throw new UserActionError('Enter a short date or alphanumeric label, for example 2026-12-31 or Dec 2027.');
}
