import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { SidewaysScroller } from '@/ui/SidewaysScroller';
import { fontWeight } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import type { Selection } from './useSelection';

export interface SelectionBarProps {
  selection: Selection;
  total?: number;
  /** Reads the ids of all records, also of those that are not loaded. */
  ids: () => Promise<readonly string[]>;
  /** All that is in sight is selected: with as many as there are, that is all of them. */
  isSelected: boolean;
  /** Buttons for the selected records. */
  actions?: ReactNode;
  /** What can be done has one line of its own, however much it is: the records need the room. */
  isNarrow?: boolean;
}

/** How many records are selected, and what can be done with them. */
export function SelectionBar(props: SelectionBarProps) {
  const { selection, total = Infinity, ids, isSelected, actions, isNarrow = false } = props;
  const [failure, setFailure] = useState('');
  const { action, act } = useAction<'select'>();
  const selected = selection.ids.size;
  const selectAll = () =>
    act('select', async () => {
      const found = await ids().catch(() => undefined);
      if (found) selection.add(found);
      setFailure(found ? '' : 'Could not select all of them. Try again.');
    });
  return (
    <View style={atoms.gapSm}>
      {failure ? (
        <AppText muted variant="caption" aria-live="polite">
          {failure}
        </AppText>
      ) : null}
      <View style={[atoms.lineWrap, styles.line]}>
        <AppText aria-live="polite" style={styles.selected}>
          {fillText('Selected: {count}', { count: selected.toLocaleString('en-PH') })}
        </AppText>
        {isSelected && selected >= total ? null : (
          <KitButton compact tone="quiet" label="Select all" busy={action === 'select'} onPress={selectAll} />
        )}
        <KitButton compact tone="quiet" label="Clear" onPress={selection.clear} />
        {isNarrow ? null : actions}
      </View>
      {isNarrow && actions ? (
        <SidewaysScroller contentContainerStyle={atoms.row}>{actions}</SidewaysScroller>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { justifyContent: 'flex-end' },
  selected: { flexGrow: 1, fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
});
