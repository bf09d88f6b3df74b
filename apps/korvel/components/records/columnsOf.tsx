import { PHONE_COLUMN, type RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import type { RecordField, RecordFields } from '@/apps/korvel/offline/store/recordFields';
import type { ShownRecord } from '@/apps/korvel/services/records/plainRecordService';
import { formatPeso } from '@/platform/values/money';
import { formatShortDate, parseDateOnly } from '@/ui/forms/calendarDates';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';

type Column<F extends RecordFields> = RecordColumn<ShownRecord<F>>;

const EMAIL_COLUMN = 170;

const dayText = (day: string) => {
  const date = parseDateOnly(day);
  return date ? formatShortDate(date) : day;
};

function columnOf<F extends RecordFields>(
  name: string,
  field: RecordField,
  say: (text: string) => string,
): Column<F> {
  const title = field.label;
  const entered = (record: ShownRecord<F>) => (record as Record<string, unknown>)[name];
  const textIn = (record: ShownRecord<F>) => String(entered(record) ?? '');
  const numberIn = (record: ShownRecord<F>) => entered(record) as number | undefined;
  switch (field.kind) {
    case 'amount':
      return {
        title,
        value: numberIn,
        text: (record) => (numberIn(record) === undefined ? '' : formatPeso(numberIn(record) ?? 0)),
        isNumber: true,
        inCard: 'right',
      };
    case 'quantity':
      return { title, value: numberIn, isNumber: true };
    case 'day':
      return { title, value: textIn, text: (record) => dayText(textIn(record)) };
    case 'yesNo':
      return { title, value: (record) => say(entered(record) ? 'Yes' : 'No') };
    case 'choice': {
      const labelOf = (record: ShownRecord<F>) => field.options?.[textIn(record)] ?? '';
      return {
        title,
        value: (record) => say(labelOf(record)),
        draw: (record) => (labelOf(record) ? <KitStatusChip label={labelOf(record)} /> : null),
        inCard: 'chip',
      };
    }
    case 'link':
      return { title, value: (record) => record.linked.get(textIn(record)) ?? '', share: 2 };
    case 'phone':
      return { title, value: textIn, share: 2, minWidth: PHONE_COLUMN };
    case 'email':
      return { title, value: textIn, share: 2, minWidth: EMAIL_COLUMN };
    default:
      return { title, value: textIn, share: 2 };
  }
}

/** A column for each field that can be read in a line, in their order. */
export const columnsOf = <F extends RecordFields>(
  fields: F,
  say: (text: string) => string,
): ReadonlyArray<Column<F>> =>
  Object.entries<RecordField>(fields)
    .filter(([, { kind }]) => kind !== 'photo')
    .map(([name, field]) => columnOf(name, field, say));
