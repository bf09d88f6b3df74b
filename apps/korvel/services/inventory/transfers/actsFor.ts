import type { InventoryTransfer } from '@/apps/korvel/offline/inventory/transfers/types';
import { ownsBusiness } from '@/apps/korvel/offline/session/roles';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';

type Place = Pick<KorvelSession, 'role' | 'branchId'>;

/** Whose goods somebody may move: those of the branch where they work; who leads the business, everybody's. */
export const actsFor = ({ role, branchId }: Place, branch: string | undefined): boolean =>
  branch !== undefined && (branch === branchId || ownsBusiness(role));

/** Who may empty a branch's shelf, or ask for goods in its name: those who work there, and the owner in person. */
export const sendsFor = ({ role, branchId }: Place, branch: string | undefined): boolean =>
  branch !== undefined && (branch === branchId || isOwnerHere(role));

/** Goods that leave the workspace are followed up by the branch that sent them. */
export const actsForReceiver = (session: Place, transfer: InventoryTransfer): boolean =>
  actsFor(session, transfer.targetBranchId ?? transfer.sourceBranchId);
