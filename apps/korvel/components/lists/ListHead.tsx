import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight } from '@/ui/tokens';

export interface ListHeadProps {
  /** How many there are, where that is said. Null while they are counted: the list below does not move when the number comes. */
  total?: number | null;
  /** How the export goes on, or what was done last. */
  news?: string;
  /** At the end of its line. */
  children?: ReactNode;
}

/** Above a list: how many there are, and what was done with them. */
export function ListHead({ total, news, children }: ListHeadProps) {
  // Nothing to say takes no room.
  if (total === undefined && !news && !children) return null;
  return (
    <View style={atoms.lineWrap}>
      <View style={styles.words}>
        {total === undefined ? null : (
          <AppText style={styles.total}>
            {total === null ? ' ' : fillText('Total: {count}', { count: total.toLocaleString('en-PH') })}
          </AppText>
        )}
        {news ? (
          <AppText muted variant="caption" aria-live="polite">
            {news}
          </AppText>
        ) : null}
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  words: { flex: 1, minWidth: 120 },
  total: { color: colors.textMuted, fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
});
