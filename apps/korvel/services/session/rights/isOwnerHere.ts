import { type KorvelRole, ownsBusiness } from '@/apps/korvel/offline/session/roles';
import { cashierViewModeService } from './cashierViewModeService';

/**
 * Whether the owner stands at this device. In Cashier View counter staff do, and the session is the owner's all the
 * same.
 */
export const isOwnerHere = (role: KorvelRole | undefined): boolean =>
  ownsBusiness(role) && !cashierViewModeService.isActiveSync();
