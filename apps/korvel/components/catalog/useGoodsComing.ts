import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { areGoodsComing } from '@/apps/korvel/offline/sync/syncCursors';

export const goodsComing = {
  title: 'Still loading what you sell…',
  subtitle: 'The first ones are here in a moment.',
} as const;

/** Whether a new device has yet to hear what the business sells. Undefined for the moment in which nobody knows. */
export const useGoodsComing = (scope: BranchScope): boolean | undefined =>
  useLoaded({ of: scope, domains: ['products'], load: () => areGoodsComing(scope) }).value;
