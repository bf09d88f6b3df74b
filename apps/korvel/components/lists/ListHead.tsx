import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  type ExportedTable,
  exportTable,
  type TableFormat,
} from '@/apps/korvel/services/printing/exportTable';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { ExportMenuButton } from '@/ui/lists/ExportMenu';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import type { Selection } from './useSelection';

const inWords = (count: number) => count.toLocaleString('en-PH');

export interface ListHeadProps<R extends { id: string }> {
  total?: number;
  all: () => Promise<readonly R[]>;
  exported?: ExportedTable<R>;
  selection?: Selection;
  /** What can be done with the selected records. */
  actions?: ReactNode;
}

/** Above a list: how many there are, a file of them, and what is selected. */
export function ListHead<R extends { id: string }>(props: ListHeadProps<R>) {
  const { total, all, exported, selection, actions } = props;
  const [outcome, setOutcome] = useState('');
  const { action, act } = useAction<TableFormat | 'select'>();
  const selected = selection?.ids.size ?? 0;

  const tellProgress = (part: number) =>
    setOutcome(fillText('Preparing the file… {percent}%', { percent: Math.round(part * 100) }));
  const save = (format: TableFormat) => () =>
    act(format, async () => {
      if (!exported) return;
      setOutcome('Preparing the file…');
      setOutcome(await exportTable(format, exported, all, tellProgress));
    });
  const selectAll = () =>
    act('select', async () => {
      const records = await all().catch(() => undefined);
      if (records) selection?.add(records.map(({ id }) => id));
      else setOutcome('Could not select all of them. Try again.');
    });

  return (
    <View style={styles.head}>
      <View style={styles.line}>
        <View style={styles.words}>
          {total === undefined ? null : (
            <AppText style={styles.total}>{fillText('Total: {count}', { count: inWords(total) })}</AppText>
          )}
          {outcome ? (
            <AppText muted variant="caption" aria-live="polite">
              {outcome}
            </AppText>
          ) : null}
        </View>
        {exported && total !== 0 ? (
          <ExportMenuButton compact onCsv={save('csv')} onXlsx={save('xlsx')} onPdf={save('pdf')} />
        ) : null}
      </View>
      {selection && selected > 0 ? (
        <View style={styles.line}>
          <AppText aria-live="polite" style={styles.selected}>
            {fillText('Selected: {count}', { count: inWords(selected) })}
          </AppText>
          {selected !== total ? (
            <KitButton
              compact
              tone="quiet"
              label="Select all"
              busy={action === 'select'}
              onPress={selectAll}
            />
          ) : null}
          <KitButton compact tone="quiet" label="Clear" onPress={selection.clear} />
        </View>
      ) : null}
      {actions && selected > 0 ? <View style={[styles.line, styles.actions]}>{actions}</View> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { gap: spacing.sm },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.sm },
  words: { flex: 1, minWidth: 120 },
  total: { color: colors.textMuted, fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
  actions: { justifyContent: 'flex-end' },
  selected: { flexGrow: 1, fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
});
