import { StyleSheet, View } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';

/** A shop that began without an account is gone with its device. */
export function OnlyHereNotice() {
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
