import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useKorvelDenseLayout } from '@/ui/context/denseLayout';
import { KitStatGrid } from './KitStatGrid';
import type { KitStat } from './kitStat';

export interface KitDataWorkspaceProps {
  stats?: readonly KitStat[];
  children?: ReactNode;
  aside?: ReactNode;
  /** The same as in `KitStatGrid`. */
  maxPerRow?: number;
}

/** A screen's body: stat cards above the content, or beside it in the dense layout. */
export function KitDataWorkspace({ stats = [], children, aside, maxPerRow }: KitDataWorkspaceProps) {
  const dense = useKorvelDenseLayout();
  const hasStats = stats.length > 0;
  if (!dense) {
    return (
      <View style={styles.column}>
        {hasStats ? <KitStatGrid stats={stats} maxPerRow={maxPerRow} /> : null}
        {children}
        {aside}
      </View>
    );
  }
  return (
    <View style={styles.row}>
      <View style={styles.main}>{children}</View>
      {hasStats || aside ? (
        <View style={styles.rail}>
          {hasStats ? <KitStatGrid stats={stats} maxPerRow={maxPerRow} vertical /> : null}
          {aside}
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { width: '100%', gap: 16 },
  row: { width: '100%', flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  main: { flex: 1, minWidth: 0, gap: 10 },
  rail: { width: 238, flexShrink: 0, gap: 10 },
});
