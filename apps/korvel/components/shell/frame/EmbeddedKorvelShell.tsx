import { type ReactNode, use, useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { EmbeddedActionsContext } from './embeddedActions';
import { ShellScroller } from './ShellScroller';

interface EmbeddedKorvelShellProps {
  fillHeight: boolean;
  onHeaderMore?: () => void;
  children: ReactNode;
}

/** A screen in another screen's tab: the frame around it is there already, and shows its actions. */
export function EmbeddedKorvelShell({ fillHeight, onHeaderMore, children }: EmbeddedKorvelShellProps) {
  const offer = use(EmbeddedActionsContext);
  const latest = useRef(onHeaderMore);
  useEffect(() => {
    latest.current = onHeaderMore;
  }, [onHeaderMore]);
  const hasActions = onHeaderMore !== undefined;
  useEffect(() => {
    if (!offer || !hasActions) return;
    offer({ open: () => latest.current?.() });
    return () => offer(undefined);
  }, [offer, hasActions]);
  return fillHeight ? (
    <View style={styles.fill}>{children}</View>
  ) : (
    <ShellScroller compact>{children}</ShellScroller>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1, minHeight: 0 } });
