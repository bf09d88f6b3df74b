import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** A counter of a branch. Drawers and shifts bear its id. */
export interface PosUnit {
  id: string;
  businessId: string;
  branchId: string;
  name: string;
  /** "disabled": no device works at it any more. */
  status: string;
  createdAt: string;
}

export const posUnits = createJsonStore<readonly PosUnit[]>({
  key: 'korvel.posUnits.v1',
  defaults: () => [],
});
