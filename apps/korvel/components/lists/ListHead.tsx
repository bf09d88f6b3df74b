import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import type { Selection } from './useSelection';

const inWords = (count: number) => count.toLocaleString('en-PH');

export interface ListHeadProps {
  total?: number;
  showsTotal: boolean;
  /** Of all records, also those that are not loaded. */
  ids: () => Promise<readonly string[]>;
  /** How the export goes on, or what was done last. */
  news?: string;
  selection?: Selection;
  /** All that is in sight is selected: with as many as there are, that is all of them. */
  isSelected: boolean;
  /** What can be done with the selected records. */
  actions?: ReactNode;
  /** At the end of its first line. */
  children?: ReactNode;
}

/** Above a list: how many there are, and what is selected. */
export function ListHead(props: ListHeadProps) {
  const { total, showsTotal, ids, selection, isSelected, actions, children } = props;
  const [failure, setFailure] = useState('');
  const { action, act } = useAction<'select'>();
  const selected = selection?.ids.size ?? 0;
  const news = props.news || failure;
  const selectAll = () =>
    act('select', async () => {
      const found = await ids().catch(() => undefined);
      if (found) selection?.add(found);
      setFailure(found ? '' : 'Could not select all of them. Try again.');
    });
  const hasTotal = showsTotal && total !== undefined;
  const hasLine = hasTotal || news !== '' || Boolean(children);
  // Nothing to say takes no room.
  if (!hasLine && selected === 0) return null;

  return (
    <View style={atoms.gapSm}>
      {hasLine ? (
        <View style={atoms.lineWrap}>
          <View style={styles.words}>
            {hasTotal ? (
              <AppText style={styles.total}>{fillText('Total: {count}', { count: inWords(total) })}</AppText>
            ) : null}
            {news ? (
              <AppText muted variant="caption" aria-live="polite">
                {news}
              </AppText>
            ) : null}
          </View>
          {children}
        </View>
      ) : null}
      {selection && selected > 0 ? (
        <View style={atoms.lineWrap}>
          <AppText aria-live="polite" style={styles.selected}>
            {fillText('Selected: {count}', { count: inWords(selected) })}
          </AppText>
          {isSelected && selected >= (total ?? Infinity) ? null : (
            <KitButton
              compact
              tone="quiet"
              label="Select all"
              busy={action === 'select'}
              onPress={selectAll}
            />
          )}
          <KitButton compact tone="quiet" label="Clear" onPress={selection.clear} />
        </View>
      ) : null}
      {actions && selected > 0 ? <View style={[atoms.lineWrap, styles.actions]}>{actions}</View> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  words: { flex: 1, minWidth: 120 },
  total: { color: colors.textMuted, fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
  actions: { justifyContent: 'flex-end' },
  selected: { flexGrow: 1, fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
});
