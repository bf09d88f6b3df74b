import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { bulkPricesLostIn } from '@/apps/korvel/services/inventory/bulkPricesLostIn';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';

const SHOWN = 4;

interface BulkPricesLostProps {
  scope: BranchScope;
  itemIds: readonly string[];
  /** The one that is chosen for them. */
  unit: string;
}

/** Warns of prices in bulk that the new unit has no room for, before it is saved. */
export function BulkPricesLost({ scope, itemIds, unit }: BulkPricesLostProps) {
  const { value: lost = [] } = useLoaded({
    of: [scope, itemIds, unit],
    load: () => bulkPricesLostIn(scope, itemIds, unit),
  });
  if (lost.length === 0) return null;
  const more = lost.length > SHOWN ? ` … +${lost.length - SHOWN}` : '';
  return (
    <AppText role="status" style={atoms.danger}>
      {fillText(
        'These prices in bulk are lost for good, since they would begin with a part of one {unit}: {prices}',
        { unit, prices: lost.slice(0, SHOWN).join(' · ') + more },
      )}
    </AppText>
  );
}
