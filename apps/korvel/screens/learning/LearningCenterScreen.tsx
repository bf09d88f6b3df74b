import { StyleSheet, View } from 'react-native';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { CustomerCareHub } from '@/apps/korvel/components/support/CustomerCareHub';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { cardSurface } from '@/ui/cardSurface';
import { radii, spacing } from '@/ui/tokens';

/** Where people ask for help. Guides will stand here, too. */
export function LearningCenterScreen({ role }: { role: KorvelRole }) {
  return (
    <KorvelShell role={role} subtitle="Ask us anything. Guides are still to come." fillHeight showHeader>
      <View style={styles.page}>
        <View style={styles.chat}>
          <CustomerCareHub />
        </View>
      </View>
    </KorvelShell>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, minHeight: 0, padding: spacing.md },
  chat: {
    flex: 1,
    minHeight: 0,
    width: '100%',
    maxWidth: 720,
    alignSelf: 'center',
    overflow: 'hidden',
    borderRadius: radii.xl,
    ...cardSurface,
  },
});
