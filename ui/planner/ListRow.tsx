/*
 * Lays out one row of a planner list: a title with an optional caption beneath it, and room for
 * any element at the end. The line below takes its colour from the theme.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useTextTheme } from './textTheme';

export interface ListRowProps {
  title: string;
  subtitle?: string;
  /**
   * Rendered as it is, after the text block, so it brings its own styling.
   */
  right?: ReactNode;
  /** False where what follows belongs to the row. */
  underlined?: boolean;
}

export function ListRow({ title, subtitle, right, underlined = true }: ListRowProps) {
  const { colors } = useTextTheme();
  return (
    <View style={[styles.row, underlined && { borderBottomWidth: 1, borderBottomColor: colors.border }]}>
      <View style={atoms.grow}>
        <AppText>{title}</AppText>
        {subtitle ? (
          <AppText variant="caption" muted>
            {subtitle}
          </AppText>
        ) : null}
      </View>
      {right}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 58, flexDirection: 'row', alignItems: 'center', gap: 12 },
});
