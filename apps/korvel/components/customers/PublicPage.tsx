import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { AppText } from '@/ui/AppText';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';

/** A page for a shop's customers: no sign-in, no menu, the shop's name above. */
export function PublicPage({ title, children }: { title?: string; children: ReactNode }) {
  const insets = useSafeAreaInsets();
  return (
    <TextDefaultsContext value={businessTextDefaults}>
      <ScrollView
        style={styles.screen}
        contentContainerStyle={{ paddingBottom: insets.bottom + spacing.xxl }}
        keyboardShouldPersistTaps="handled"
      >
        {title ? (
          <View style={[styles.head, { paddingTop: insets.top + spacing.lg }]}>
            <AppText role="heading" translate={false} style={styles.title}>
              {title}
            </AppText>
          </View>
        ) : null}
        <View style={styles.content}>{children}</View>
      </ScrollView>
    </TextDefaultsContext>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: businessBackground },
  head: { padding: spacing.lg, backgroundColor: colors.brand },
  title: {
    textAlign: 'center',
    color: colors.textOnBrand,
    fontSize: fontSize.title,
    fontWeight: fontWeight.bold,
  },
  content: { width: '100%', maxWidth: 560, alignSelf: 'center', gap: spacing.md, padding: spacing.md },
});
