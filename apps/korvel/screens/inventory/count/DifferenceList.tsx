import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { type StockCountItem, stockCountItems } from '@/apps/korvel/offline/inventory/stockCountRecords';
import { formatQuantity } from '@/apps/korvel/screens/inventory/stockWords';
import type { TypedFields } from '@/apps/korvel/screens/inventory/useTypedFields';
import { stockCountService } from '@/apps/korvel/services/inventory/stockCountService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { fontSize, fontWeight, spacing } from '@/ui/tokens';
import type { CountPartProps } from './CountingList';
import { varianceColor, varianceText } from './countWords';

const columns: ReadonlyArray<RecordColumn<StockCountItem>> = [
  { title: 'Product', value: ({ productName }) => productName },
  { title: 'System', value: ({ systemStock }) => systemStock },
  { title: 'Counted', value: ({ actualStock }) => actualStock },
  { title: 'Difference', value: ({ variance }) => variance },
  { title: 'Unit', value: ({ unit }) => unit },
  { title: 'Reason', value: ({ reason }) => reason },
];

/** Lists what the shelves and the books disagree on. */
export function DifferenceList({ count, fields, header, acts }: CountPartProps) {
  const query = { where: 'count_id = ? AND differs = 1', params: [count.id] };
  const found = useRecordPages({
    of: count.id,
    domains: ['stock_counts'],
    page: (after, limit) => stockCountItems.page(count, { ...query, by: 'product_name', after, limit }),
    count: () => stockCountItems.count(count, query),
  });
  return (
    <RecordList
      found={found}
      columns={columns}
      isNeverTable
      empty={{ title: 'No differences.', subtitle: 'What was counted is what the books say.' }}
      exported={{
        fileName: count.countNumber,
        title: fillText('Stock count {number}', { number: count.countNumber }),
      }}
      card={(line) => <Difference line={line} isOpen={count.status === 'draft'} fields={fields} />}
      header={header}
      acts={acts}
    />
  );
}

interface DifferenceProps {
  line: StockCountItem;
  isOpen: boolean;
  fields: TypedFields;
}

function Difference({ line, isOpen, fields }: DifferenceProps) {
  const [reason, setReason] = useState(line.reason ?? '');
  function type(text: string) {
    setReason(text);
    const isNew = text.trim() !== (line.reason ?? '');
    const save = () => stockCountService.explainItem(line, line.id, text);
    fields.type(line.id, isNew ? { save, failedTitle: 'Reason was not saved' } : undefined);
  }
  return (
    <View style={styles.card}>
      <View style={atoms.lineMd}>
        <View style={atoms.fill}>
          <AppText translate={false} numberOfLines={4} style={styles.name}>
            {line.productName}
          </AppText>
          <AppText muted style={styles.note}>
            {fillText('System {system} · counted {counted}', {
              system: formatQuantity(line.systemStock),
              counted: formatQuantity(line.actualStock),
            })}
          </AppText>
          {!isOpen && line.reason ? (
            <AppText translate={false} style={styles.note}>
              {line.reason}
            </AppText>
          ) : null}
        </View>
        <AppText translate={false} style={[styles.variance, { color: varianceColor(line) }]}>
          {varianceText(line)}
        </AppText>
      </View>
      {isOpen ? (
        <TextField
          aria-label={fillText('Reason for {name}', { name: line.productName })}
          placeholder="Reason, optional"
          value={reason}
          onChangeText={type}
          onBlur={fields.leave}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: spacing.sm, paddingVertical: 10 },
  name: { fontSize: fontSize.bodyLarge, lineHeight: 18, fontWeight: fontWeight.semibold },
  note: { fontSize: 12, lineHeight: 16 },
  variance: { fontSize: 16, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
});
