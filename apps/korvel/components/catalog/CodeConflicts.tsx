import TriangleAlert from 'lucide-react-native/icons/triangle-alert';
import { useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { listProductCatalogSyncConflicts } from '@/apps/korvel/offline/catalog/codeConflicts';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { operationalSyncCoordinator } from '@/apps/korvel/services/sync/operationalSyncCoordinator';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';

/** The first product that the cloud takes in only with another code; the others follow once it is mended. */
async function firstConflict(scope: BranchScope) {
  const [first] = await listProductCatalogSyncConflicts(scope);
  if (!first) return null;
  const variant = first.entity === 'variant' ? await variants.get(scope, first.id) : undefined;
  return { message: first.message, productId: variant?.productId ?? first.id };
}

export function CodeConflicts({
  scope,
  onOpen,
}: {
  scope: BranchScope;
  onOpen: (productId: string) => void;
}) {
  // A refusal changes no product: the sync alone tells of it.
  const refusal = useSyncExternalStore(
    operationalSyncCoordinator.subscribe,
    () => operationalSyncCoordinator.getState().lastError,
  );
  const { value: conflict } = useLoaded({
    of: scope,
    by: refusal,
    domains: ['products'],
    load: () => firstConflict(scope),
  });
  if (!conflict) return null;
  return (
    <View role="alert" style={styles.card}>
      <TriangleAlert size={20} color={colors.warning} />
      <View style={atoms.fill}>
        <AppText style={atoms.semibold}>Product code needs attention</AppText>
        <AppText muted variant="caption">
          {conflict.message}
        </AppText>
      </View>
      <KitButton compact tone="secondary" label="Fix" onPress={() => onOpen(conflict.productId)} />
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.lg,
    backgroundColor: colors.warningSoft,
  },
});
