import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { textOf } from '@/apps/korvel/services/printing/exportTable';
import type { ReportTable } from '@/apps/korvel/services/reports/reportTables';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { X } from '@/ui/icons/lineIcons';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { Tappable } from '@/ui/Tappable';
import { colors, sizing, spacing } from '@/ui/tokens';

export interface ReportDetailsProps<R extends { id: string }> {
  table: ReportTable<R>;
  /** Of which branch and days it is: it is read anew when they change. */
  of: unknown;
  /** The days, in words. */
  subtitle: string;
  onClose: () => void;
}

const DOMAINS = ['transactions', 'reports', 'inventory', 'customers', 'employees', 'loyalty'];

/** What a figure is made of, on a page of its own, and as a file. */
export function ReportDetails<R extends { id: string }>({
  table,
  of,
  subtitle,
  onClose,
}: ReportDetailsProps<R>) {
  const say = useVisibleText();
  const insets = useSafeAreaInsets();
  const { title, columns, receiptOf } = table;
  const found = useRecordPages<R>({ of: [of, title], domains: DOMAINS, page: table.page });
  return (
    <ModalLayer
      visible
      fullScreen
      onClose={onClose}
      name={say(title)}
      closeName="Close details"
      stageStyle={styles.stage}
      style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}
    >
      <View style={styles.head}>
        <View style={atoms.fill}>
          <AppText variant="title" role="heading" numberOfLines={2}>
            {title}
          </AppText>
          <AppText translate={false} muted>
            {subtitle}
          </AppText>
        </View>
        <Tappable aria-label="Close details" onPress={onClose} style={styles.close}>
          <X size={20} color={colors.textMuted} />
        </Tappable>
      </View>
      <RecordList<R>
        found={found}
        columns={columns}
        card={(row) => <Card table={table} row={row} />}
        empty={{ title: 'No rows for this period.' }}
        onOpen={
          receiptOf &&
          ((row) => {
            onClose();
            void pushRoute(`/korvel/transactions?receipt=${encodeURIComponent(receiptOf(row))}`);
          })
        }
        exported={{ fileName: `${title} ${subtitle}`, title: `${say(title)} · ${subtitle}` }}
      />
    </ModalLayer>
  );
}

/** What a row is about first, and its other columns below, as far as there is room. */
function Card<R extends { id: string }>({
  table: { columns, card },
  row,
}: {
  table: ReportTable<R>;
  row: R;
}) {
  const [name, right] = card;
  const textIn = (title: string) => {
    const column = columns.find((known) => known.title === title);
    return column ? textOf(column, row) : '';
  };
  const others = columns.filter(({ title, isForPrograms }) => !isForPrograms && !card.includes(title));
  return (
    <KitListRow
      translate={false}
      title={textIn(name) || '—'}
      subtitle={others.flatMap((column) => textOf(column, row).replace(/^—$/, '') || []).join(' · ')}
      right={textIn(right)}
      last
    />
  );
}

const styles = StyleSheet.create({
  stage: { padding: 0 },
  page: { flex: 1, width: '100%', backgroundColor: colors.background },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    width: '100%',
    maxWidth: sizing.contentMaxWidth,
    alignSelf: 'center',
    padding: spacing.lg,
    paddingBottom: 0,
  },
  close: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: colors.accentSoft,
  },
});
