import CloudOff from 'lucide-react-native/icons/cloud-off';
import { StyleSheet, View } from 'react-native';
import { useCloudLost } from '@/apps/korvel/components/sync/useIsAlone';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, radii, spacing } from '@/ui/tokens';

const INK = '#7A4100';

/** While there is no network: that nothing is lost, and how much waits. */
export function SavedOffline() {
  const isLost = useCloudLost() !== undefined;
  const { value: count = 0 } = useLoaded({
    of: isLost ? 'waiting' : undefined,
    domains: ['expenses'],
    load: expenseService.countWaiting,
  });
  if (!isLost || count === 0) return null;
  return (
    <View role="status" style={styles.note}>
      <CloudOff size={18} color={INK} />
      <AppText style={[atoms.fill, { color: INK }]}>
        {count === 1
          ? 'Expense saved offline. It is uploaded later.'
          : fillText('Saved offline. {count} expenses are uploaded later.', { count })}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingVertical: spacing.sm + 2,
    paddingHorizontal: spacing.md,
    borderWidth: 1,
    borderColor: '#F0C9A0',
    borderRadius: radii.lg,
    backgroundColor: colors.warningSoft,
  },
});
