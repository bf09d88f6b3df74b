import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { warnOfLostPrices } from '@/apps/korvel/services/inventory/warnOfLostPrices';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';

interface BulkPricesLostProps {
  scope: BranchScope;
  itemIds: readonly string[];
  /** The one that is chosen for them. */
  unit: string;
}

/** Warns of prices in bulk that the new unit has no room for, before it is saved. */
export function BulkPricesLost({ scope, itemIds, unit }: BulkPricesLostProps) {
  const { value: warning } = useLoaded({
    of: [scope, itemIds, unit],
    load: () => warnOfLostPrices(scope, itemIds, unit),
  });
  return warning ? (
    <AppText role="status" style={atoms.danger}>
      {warning}
    </AppText>
  ) : null;
}
