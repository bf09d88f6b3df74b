import ClipboardList from 'lucide-react-native/icons/clipboard-list';
import { StyleSheet, View } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { stockCountService } from '@/apps/korvel/services/inventory/stockCountService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';

/** Tells of a count that somebody has begun, and the books don't have yet. */
export function OpenCountNotice({ scope }: { scope: BranchScope }) {
  const { value: open } = useLoaded({
    of: scope,
    domains: ['stock_counts'],
    load: () => stockCountService.findOpen(scope),
  });
  if (!open) return null;
  return (
    <View style={styles.card}>
      <ClipboardList size={20} color={colors.brand} />
      <AppText style={[atoms.fill, atoms.semibold]}>
        {fillText('Counted, and not applied yet: {count}', { count: open.counted })}
      </AppText>
      <KitButton
        compact
        tone="secondary"
        label="Open"
        onPress={() => void pushRoute(`/korvel/stock-count?countId=${open.id}`)}
      />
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
    backgroundColor: colors.accentSofter,
  },
});
