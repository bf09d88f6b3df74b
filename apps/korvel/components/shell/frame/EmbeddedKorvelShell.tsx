import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { ShellScroller } from './ShellScroller';

/** A screen in another screen's tab: the frame around it is there already. */
export function EmbeddedKorvelShell({ fillHeight, children }: { fillHeight: boolean; children: ReactNode }) {
  return fillHeight ? (
    <View style={styles.fill}>{children}</View>
  ) : (
    <ShellScroller compact>{children}</ShellScroller>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1, minHeight: 0 } });
