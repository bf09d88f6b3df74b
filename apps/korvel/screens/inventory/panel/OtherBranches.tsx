import { View } from 'react-native';
import { EditorSection } from '@/apps/korvel/components/catalog/editor/EditorSection';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { formatQuantity } from '@/apps/korvel/screens/inventory/stockWords';
import { stockElsewhere } from '@/apps/korvel/services/inventory/sharedStock';
import { countedUnit } from '@/platform/values/countedUnit';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';

/**
 * Lists where else a customer could get an item. Draws nothing where no branch shares its stock with this
 * one.
 */
export function OtherBranches({ item }: { item: InventoryRow }) {
  const { businessId, branchId, id } = item;
  const { value: found } = useLoaded({
    of: [businessId, branchId, id],
    domains: ['settings'],
    load: () => stockElsewhere({ businessId, branchId }, id),
  });
  if (!found?.length) return null;
  return (
    <EditorSection title="In other branches" description="What they have now" opensFirst>
      {found === 'offline' ? (
        <AppText muted>Connect to the internet to see what the other branches have.</AppText>
      ) : (
        found.map(({ branch_id: other, branch_name: name, quantity, unit }) => (
          <View key={other} style={atoms.lineMd}>
            <AppText translate={false} numberOfLines={1} style={atoms.words}>
              {name}
            </AppText>
            {quantity === null ? (
              <AppText muted>{unit === null ? 'Not sold there' : 'Not counted yet'}</AppText>
            ) : (
              <AppText translate={false} style={atoms.semibold}>
                {`${formatQuantity(Number(quantity))} ${countedUnit(Number(quantity), unit ?? '')}`}
              </AppText>
            )}
          </View>
        ))
      )}
    </EditorSection>
  );
}
