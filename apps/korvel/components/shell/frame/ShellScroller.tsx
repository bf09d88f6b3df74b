import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { atoms } from '@/ui/atoms';
import { FieldScroller } from '@/ui/forms/FieldScroller';
import { keyboardDismissMode } from '@/ui/forms/keyboardDismissMode';
import { sizing, spacing } from '@/ui/tokens';

/** Scrolls the content of a screen that leaves that to its shell. */
export function ShellScroller({ compact, children }: { compact: boolean; children: ReactNode }) {
  return (
    <FieldScroller
      style={atoms.grow}
      contentContainerStyle={[styles.content, compact && styles.compact]}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode={keyboardDismissMode}
      nestedScrollEnabled
      removeClippedSubviews={false}
      automaticallyAdjustKeyboardInsets={false}
    >
      <View style={styles.inner}>{children}</View>
    </FieldScroller>
  );
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, padding: spacing.xxl },
  compact: { padding: spacing.md },
  inner: {
    flexGrow: 1,
    width: '100%',
    maxWidth: sizing.contentMaxWidth,
    alignSelf: 'center',
    gap: spacing.lg,
  },
});
