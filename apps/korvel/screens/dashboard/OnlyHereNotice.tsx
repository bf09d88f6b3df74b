import { StyleSheet, View } from 'react-native';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';

/** Home is a visitor's first screen: it comes without the code of sales and accounts. */
async function hasSalesWithoutAccount(businessId: string): Promise<boolean> {
  const [{ getOpenPasswordlessWorkspace }, { salesLedger }] = await Promise.all([
    import('@/apps/korvel/services/session/accounts/passwordlessWorkspaces'),
    import('@/apps/korvel/offline/sales/salesLedger'),
  ]);
  return (await getOpenPasswordlessWorkspace()) !== null && (await salesLedger.count({ businessId })) > 0;
}

/** A shop that began without an account is gone with its device. Its owner hears of it once there is something to lose. */
export function OnlyHereNotice({ businessId }: { businessId: string }) {
  const isOwner = useCan('settings.manage');
  const { value: isOnlyHere } = useLoaded({
    of: isSupabaseConfigured && isOwner ? businessId : undefined,
    domains: ['transactions', 'workspace'],
    load: () => hasSalesWithoutAccount(businessId),
  });
  if (!isOnlyHere) return null;
  return (
    <View role="status" style={styles.notice}>
      <View style={styles.words}>
        <AppText style={atoms.bold}>Your business is on this device alone</AppText>
        <AppText variant="caption">
          If it is lost or cleared, your sales are gone. An email and a password bring them back.
        </AppText>
      </View>
      <KitButton
        compact
        label="Add an email"
        onPress={() => void pushRoute('/korvel/onboarding?mode=account')}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.lg,
    backgroundColor: colors.warningSoft,
  },
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 200, gap: 2 },
});
