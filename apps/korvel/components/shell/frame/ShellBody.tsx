/*
 * Holds the screen's content below the header and banners. From top to bottom it puts a spacer or
 * coloured strip, an optional back button, and the content, which either fills the rest or goes
 * into a scroller.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors, spacing } from '@/ui/tokens';
import { BackButton } from './BackButton';
import { ModuleHeaderAccent } from './ModuleHeaderAccent';
import type { ModuleAccent } from './moduleAccent';
import { ShellScroller } from './ShellScroller';

export interface ShellBodyProps {
  fillHeight: boolean;
  compact: boolean;
  /** Room for the status bar where no header takes it. */
  topInset: number;
  /** The colours of the strip that stands in for a header. */
  accent: ModuleAccent | null;
  pattern: string;
  backName: string;
  /**
   * Left out, there is no back row and the content moves up.
   */
  onBack?: () => void;
  children: ReactNode;
}

export function ShellBody(props: ShellBodyProps) {
  const { fillHeight, compact, topInset, accent, pattern, backName, onBack, children } = props;
  return (
    <View style={styles.body}>
      {accent ? (
        <View style={{ height: topInset + stripHeight }}>
          <ModuleHeaderAccent from={accent.gradientFrom} to={accent.gradientTo} pattern={pattern} />
        </View>
      ) : (
        <View style={{ height: topInset }} />
      )}
      {onBack ? (
        <View style={styles.back}>
          <BackButton ink={colors.brand} iconSize={18} showText name={backName} onPress={onBack} />
        </View>
      ) : null}
      {fillHeight ? (
        <View style={styles.fill}>{children}</View>
      ) : (
        <ShellScroller compact={compact}>{children}</ShellScroller>
      )}
    </View>
  );
}

/**
 * Added to the inset, so the colour also runs behind the status bar: an inset of 47 makes a strip
 * of 53. Without an accent the spacer is the bare inset, which may be 0.
 */
const stripHeight = 6;

const styles = StyleSheet.create({
  body: { flex: 1, minHeight: 0 },
  back: { flexDirection: 'row', paddingHorizontal: spacing.sm },
  fill: { flex: 1, minHeight: 0 },
});
