import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { ATTENDANCE_STATUS_META } from '@/apps/korvel/components/attendance/attendanceTexts';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { AttendanceStatus } from '@/apps/korvel/offline/attendance/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  attendanceHtml,
  attendanceTable,
  CELL_COLORS,
  EXPORT_LAYOUTS,
  type ExportCell,
  type ExportLayout,
} from '@/apps/korvel/services/attendance/attendanceExport';
import { attendanceService } from '@/apps/korvel/services/attendance/attendanceService';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { exportHtmlPdf, exportRowsCsv } from '@/apps/korvel/services/printing/tableExports';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const LAYOUTS = Object.entries(EXPORT_LAYOUTS).map(([key, label]) => ({ key, label }));
const FORMATS = [
  { key: 'pdf', label: 'PDF preview' },
  { key: 'csv', label: 'CSV preview' },
];
const SHOWN_ROWS = 30;

export interface ExportPreviewProps {
  branch: BranchScope;
  /** The days that the sheet showed. */
  from: string;
  to: string;
  onClose: () => void;
}

/** The hours as they will be printed, or handed to whoever pays. */
export function ExportPreview({ branch, onClose, ...given }: ExportPreviewProps) {
  const say = useVisibleText();
  const [range, setRange] = useState(given);
  const [layout, setLayout] = useState<ExportLayout>('weeks');
  const [format, setFormat] = useState('pdf');
  const { action, act } = useAction<'export'>(sayFailure('The sheet was not exported'));
  // Typed backwards, a range still counts.
  const [from = '', to = ''] = [range.from, range.to].sort();
  const { value } = useLoaded({
    of: branch,
    by: [from, to],
    domains: ['attendance', 'employees'],
    async load() {
      const [days, people] = await Promise.all([
        attendanceService.listByRange(branch, from, to),
        employeeService.listEmployees(branch.businessId, branch.branchId),
      ]);
      return { days, people: people.filter(({ attendanceEnabled }) => attendanceEnabled !== false) };
    },
  });
  const labelOf = (status: AttendanceStatus) => say(ATTENDANCE_STATUS_META[status].label);
  const source = value && { ...value, from, to, labelOf, say };
  const table = source && attendanceTable(layout, source);

  const save = () =>
    act('export', async () => {
      if (!source || !table) return;
      const fileName = `attendance-${from}-${to}`;
      if (format === 'pdf') await exportHtmlPdf(fileName, attendanceHtml(layout, source));
      else {
        const rows = table.rows.map((cells) => cells.map(({ text }) => text));
        await exportRowsCsv(fileName, table.headers, rows);
      }
    });

  return (
    <KeyboardSafeFormModal
      visible
      title="Attendance export preview"
      subtitle={`${dayText(from)} – ${dayText(to)}`}
      onClose={onClose}
      maxWidth={980}
      preferredHeight={760}
      footer={
        <View style={styles.actions}>
          <KitButton label="Close" tone="secondary" onPress={onClose} style={atoms.grow} />
          <KitButton
            label={format === 'pdf' ? 'Export PDF' : 'Export CSV'}
            busy={action !== null}
            disabled={!table}
            onPress={save}
            style={atoms.grow}
          />
        </View>
      }
    >
      <View style={atoms.wrap}>
        <View style={[styles.choice, styles.date]}>
          <DateInput
            label="From"
            value={range.from}
            onChange={(date) => setRange({ ...range, from: date || given.from })}
          />
        </View>
        <View style={[styles.choice, styles.date]}>
          <DateInput
            label="To"
            value={range.to}
            onChange={(date) => setRange({ ...range, to: date || given.to })}
          />
        </View>
        <View style={styles.choice}>
          <AdaptiveOptionSelector
            label="Layout"
            minWidth={0}
            options={LAYOUTS}
            selectedKey={layout}
            onSelect={(key) => setLayout(key as ExportLayout)}
          />
        </View>
        <View style={styles.choice}>
          <AdaptiveOptionSelector
            label="File"
            minWidth={0}
            options={FORMATS}
            selectedKey={format}
            onSelect={setFormat}
          />
        </View>
      </View>
      {table ? (
        <>
          <View style={format === 'pdf' && styles.paper}>
            <ScrollView horizontal>
              <View>
                <View style={styles.line}>
                  {table.headers.map((header, index) => (
                    <AppText
                      // biome-ignore lint/suspicious/noArrayIndexKey: two people may have one name
                      key={index}
                      translate={false}
                      numberOfLines={2}
                      style={[styles.cell, styles.title]}
                    >
                      {header}
                    </AppText>
                  ))}
                </View>
                {table.rows.slice(0, SHOWN_ROWS).map((cells, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a finished table
                  <Row key={index} cells={cells} />
                ))}
              </View>
            </ScrollView>
          </View>
          <AppText muted variant="caption">
            {table.rows.length > SHOWN_ROWS
              ? fillText('Previewing {shown} of {count} rows. Export includes all rows.', {
                  shown: SHOWN_ROWS,
                  count: table.rows.length,
                })
              : fillText('{count} rows. Export includes all rows.', { count: table.rows.length })}
          </AppText>
        </>
      ) : (
        <LoadingSpinner />
      )}
    </KeyboardSafeFormModal>
  );
}

const Row = ({ cells }: { cells: readonly ExportCell[] }) => (
  <View style={styles.line}>
    {cells.map(({ kind, text }, index) => (
      <AppText
        // biome-ignore lint/suspicious/noArrayIndexKey: a cell is where it stands
        key={index}
        translate={false}
        style={[
          styles.cell,
          { backgroundColor: CELL_COLORS[kind].background, color: CELL_COLORS[kind].color },
        ]}
      >
        {text}
      </AppText>
    ))}
  </View>
);

const styles = StyleSheet.create({
  actions: { flex: 1, flexDirection: 'row', gap: spacing.sm },
  choice: { flexGrow: 1, flexBasis: 150, minWidth: 0 },
  date: { flexBasis: 190 },
  paper: {
    padding: spacing.sm,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    borderRadius: radii.sm,
    backgroundColor: colors.surface,
    boxShadow: '0 2px 10px rgba(13,59,57,0.12)',
  },
  line: { flexDirection: 'row', alignItems: 'stretch' },
  cell: {
    width: 118,
    paddingHorizontal: 6,
    paddingVertical: 5,
    borderRightWidth: 1,
    borderBottomWidth: 1,
    borderColor: '#ddd3ee',
    fontSize: 11,
    lineHeight: 15,
  },
  title: { backgroundColor: '#EEE7FF', color: '#51378E', fontWeight: fontWeight.semibold },
});
