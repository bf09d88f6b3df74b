import { StyleSheet, View } from 'react-native';
import type { LoginActivityEntry } from '@/apps/korvel/services/audit/loginActivityService';
import { AppText } from '@/ui/AppText';
import { colors, fontWeight, spacing } from '@/ui/tokens';

const dotColors: Readonly<Record<string, string>> = { success: colors.success, failed: colors.warning };

export function LoginActivityRow({ entry }: { entry: LoginActivityEntry }) {
  const { email, role, branchId, status, timestamp, message } = entry;
  const time = timestamp.slice(0, 16).replace('T', ' ');
  return (
    <View style={styles.row}>
      <View style={[styles.dot, { backgroundColor: dotColors[status] ?? colors.textMuted }]} />
      <View style={styles.words}>
        <View style={styles.head}>
          <AppText translate={!email} numberOfLines={1} style={styles.user}>
            {email || 'Unknown user'}
          </AppText>
          <AppText muted variant="caption">
            {status}
          </AppText>
        </View>
        <AppText muted translate={false} variant="caption">
          {`${role || 'role'} · ${branchId || 'branch'} · ${time}`}
        </AppText>
        <AppText translate={false} style={styles.message}>
          {message}
        </AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: spacing.md, paddingHorizontal: spacing.xs, paddingVertical: spacing.md },
  dot: { width: 10, height: 10, marginTop: 5, borderRadius: 5 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  head: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  user: { flex: 1, fontWeight: fontWeight.semibold },
  message: { fontSize: 13, lineHeight: 18 },
});
