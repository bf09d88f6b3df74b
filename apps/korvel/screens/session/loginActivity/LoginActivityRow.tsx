import { StyleSheet, View } from 'react-native';
import { ROLE_LABELS } from '@/apps/korvel/offline/session/roleLabels';
import type { LoginActivityEntry, LoginStatus } from '@/apps/korvel/services/audit/auditStores';
import { whoLoggedIn } from '@/apps/korvel/services/audit/loginActivityService';
import { wholeTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useStoredText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, spacing } from '@/ui/tokens';

export const STATUS_LABELS: Readonly<Record<LoginStatus, string>> = {
  success: 'Signed in',
  failed: 'Login failed',
  blocked: 'Blocked',
  logout: 'Signed out',
};

const dotColors: Readonly<Record<string, string>> = {
  success: colors.success,
  failed: colors.warning,
  blocked: colors.danger,
};

interface LoginActivityRowProps {
  entry: LoginActivityEntry;
  branchName?: string;
}

export function LoginActivityRow({ entry, branchName }: LoginActivityRowProps) {
  const told = useStoredText();
  const { email, name, role, branchId, status, isAccessChange, timestamp, message } = entry;
  return (
    <View style={styles.row}>
      <View style={[styles.dot, { backgroundColor: dotColors[status] ?? colors.textMuted }]} />
      <View style={atoms.words}>
        <View style={atoms.line}>
          <AppText translate={!email && !name} numberOfLines={1} style={styles.user}>
            {whoLoggedIn(entry)}
          </AppText>
          <AppText muted variant="caption">
            {isAccessChange ? 'Access changed' : STATUS_LABELS[status]}
          </AppText>
        </View>
        <AppText muted translate={false} variant="caption">
          {[
            told(role ? ROLE_LABELS[role] : 'role'),
            branchName ?? told(branchId || 'branch'),
            told(wholeTimeText(timestamp)),
          ].join(' · ')}
        </AppText>
        <AppText translate={false} style={styles.message}>
          {told(message ?? '')}
        </AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: spacing.md, paddingHorizontal: spacing.xs, paddingVertical: spacing.md },
  dot: { width: 10, height: 10, marginTop: 5, borderRadius: 5 },
  user: { flex: 1, fontWeight: fontWeight.semibold },
  message: { fontSize: 13, lineHeight: 18 },
});
