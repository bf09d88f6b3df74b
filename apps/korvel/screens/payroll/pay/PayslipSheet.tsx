import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type PayDayColumn, payDayColumns } from '@/apps/korvel/services/payroll/payDayColumns';
import type { PaperLine, PayslipPaper } from '@/apps/korvel/services/payroll/payslipPaper';
import { formatAmount } from '@/platform/values/money';
import { initialsOf } from '@/platform/values/peopleNames';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { usePaperText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii } from '@/ui/tokens';

const WIDE = 700;
const INK = '#173A46';
const GAP = 5;

type Widths = Readonly<Record<Exclude<PayDayColumn['id'], 'remarks'>, number>>;

/** Remarks have what is left. */
const WIDTHS: Widths = {
  date: 40,
  weekday: 28,
  times: 96,
  hours: 56,
  base: 70,
  overtime: 62,
  bonus: 62,
  deduction: 74,
  net: 62,
};

const ON_A_PHONE: Widths = { ...WIDTHS, date: 36, weekday: 32, times: 93, net: 54 };

/** A phone has room for when somebody worked, what they got for it, and why. */
const SHOWN_ON_A_PHONE: ReadonlySet<PayDayColumn['id']> = new Set([
  'date',
  'weekday',
  'times',
  'net',
  'remarks',
]);

/**
 * Shows what was earned, what was taken off, what is left; then the same money day by day. It is also sent as
 * a picture.
 */
export function PayslipSheet({ paper }: { paper: PayslipPaper }) {
  const [width, setWidth] = useState(0);
  const isWide = width >= WIDE;
  const days = paper.days.filter(({ isFree }) => !isFree);
  const say = usePaperText();
  const columns = payDayColumns(paper, say).filter(({ id }) => {
    if (id === 'overtime' || id === 'bonus' || id === 'deduction')
      return isWide && days.some((day) => day[id] > 0);
    return isWide || SHOWN_ON_A_PHONE.has(id);
  });
  const widths = isWide ? WIDTHS : ON_A_PHONE;
  const placeOf = ({ id, align }: PayDayColumn) => [
    id === 'remarks' ? styles.remarks : { width: widths[id] },
    align === 'right' && styles.figure,
  ];
  // What belongs to no day is told where the day and its weekday stand.
  const overall = { width: widths.date + GAP + widths.weekday };
  const first = columns.findIndex(({ total }) => total !== undefined);
  const untilSums = columns
    .slice(0, first)
    .reduce((sum, { id }) => sum + GAP + (id === 'remarks' ? 0 : widths[id]), -GAP);
  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)} style={styles.sheet}>
      <View style={atoms.lineMd}>
        <View style={styles.mark}>
          <AppText translate={false} style={styles.markText}>
            {initialsOf(paper.businessName).slice(0, 1)}
          </AppText>
        </View>
        <View style={atoms.words}>
          <AppText translate={false} style={styles.business}>
            {paper.businessName}
          </AppText>
          <AppText translate={false} style={styles.small}>
            {paper.number}
          </AppText>
        </View>
        <KitStatusChip label={paper.statusName} tone={paper.isPaid ? 'success' : 'warning'} />
      </View>
      <View style={styles.net}>
        <View style={styles.whom}>
          <AppText translate={false} style={styles.name}>
            {paper.employeeName}
          </AppText>
          <AppText translate={false} style={styles.onInk}>
            {[paper.whom, paper.period].filter(Boolean).join('\n')}
          </AppText>
        </View>
        <View style={styles.sumUp}>
          <AppText style={styles.onInk}>NET PAY</AppText>
          <AppText translate={false} style={styles.sum}>
            {`₱${formatAmount(paper.net)}`}
          </AppText>
        </View>
      </View>
      <View style={styles.panels}>
        <Panel
          title="EARNINGS BREAKDOWN"
          color="#0B7A43"
          lines={paper.earned}
          total="Total Earnings"
          amount={paper.earnings}
        />
        <Panel
          title="DEDUCTIONS BREAKDOWN"
          color="#B91C1C"
          lines={paper.taken}
          total="Total Deductions"
          amount={paper.deductions}
        />
      </View>
      {paper.payments.map((line) => (
        <Line key={line.label + line.amount} {...line} />
      ))}
      <View>
        <View style={[styles.day, styles.head]}>
          {columns.map((column) => (
            <AppText
              key={column.id}
              translate={false}
              numberOfLines={1}
              adjustsFontSizeToFit
              minimumFontScale={0.7}
              style={[styles.headText, placeOf(column)]}
            >
              {column.id === 'net' && !isWide ? say('NET') : column.title}
            </AppText>
          ))}
        </View>
        {days.map((day) => (
          <View key={day.date} style={styles.day}>
            {(day.date ? columns : columns.filter(({ id }) => id !== 'weekday')).map((column) => (
              <AppText
                key={column.id}
                translate={false}
                style={[
                  column.id === 'date' || column.id === 'net' ? styles.strong : styles.text,
                  placeOf(column),
                  !day.date && column.id === 'date' && overall,
                  day.isAbsent && atoms.danger,
                ]}
              >
                {column.cell(day)}
              </AppText>
            ))}
          </View>
        ))}
        <View style={[styles.day, styles.total]}>
          <AppText style={[styles.strong, { width: untilSums }]}>TOTAL</AppText>
          {columns.slice(first).map((column) => (
            <AppText key={column.id} translate={false} style={[styles.strong, placeOf(column)]}>
              {column.total}
            </AppText>
          ))}
        </View>
      </View>
      <View style={styles.foot}>
        <AppText style={[atoms.fill, styles.small]}>
          This payslip is system-generated and does not require a signature.
        </AppText>
        <AppText style={styles.cheer}>Keep Going!</AppText>
      </View>
    </View>
  );
}

const Line = ({ label, detail, amount }: PaperLine) => (
  <View style={styles.line}>
    <View style={atoms.words}>
      <AppText translate={false} style={styles.text}>
        {label}
      </AppText>
      {detail ? (
        <AppText translate={false} style={styles.small}>
          {detail}
        </AppText>
      ) : null}
    </View>
    <AppText translate={false} style={[styles.text, styles.figure]}>
      {formatAmount(amount)}
    </AppText>
  </View>
);

interface PanelProps {
  title: string;
  color: string;
  lines: readonly PaperLine[];
  total: string;
  amount: number;
}

const Panel = ({ title, color, lines, total, amount }: PanelProps) => (
  <View style={styles.panel}>
    <AppText style={[styles.headText, { color }]}>{title}</AppText>
    {lines.length === 0 ? <AppText style={styles.text}>No deductions</AppText> : null}
    {lines.map((line, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two bonuses may bear one name, and a payslip's lines stay in place
      <Line key={index} {...line} />
    ))}
    <View style={[styles.line, styles.total, styles.panelTotal]}>
      <AppText style={[atoms.fill, styles.strong]}>{total}</AppText>
      <AppText translate={false} style={[styles.strong, styles.figure]}>
        {formatAmount(amount)}
      </AppText>
    </View>
  </View>
);

const styles = StyleSheet.create({
  sheet: {
    gap: 10,
    padding: 12,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  mark: {
    width: 32,
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.sm,
    backgroundColor: INK,
  },
  markText: { color: '#FFFFFF', fontWeight: fontWeight.bold },
  business: { fontSize: 14, lineHeight: 18, fontWeight: fontWeight.bold, color: colors.text },
  net: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    padding: 12,
    borderRadius: radii.md,
    backgroundColor: INK,
  },
  whom: { flexGrow: 1, flexBasis: 150, minWidth: 0 },
  name: { color: '#FFFFFF', fontSize: 15, lineHeight: 20, fontWeight: fontWeight.bold },
  onInk: { color: '#E3EEF0', fontSize: 11, lineHeight: 15 },
  sumUp: { flexGrow: 1, alignItems: 'flex-end' },
  sum: {
    color: '#FFFFFF',
    fontSize: 23,
    lineHeight: 29,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  panels: { flexDirection: 'row', flexWrap: 'wrap', gap: 14 },
  panel: { flexGrow: 1, flexBasis: 120, minWidth: 0 },
  panelTotal: { marginTop: 'auto' },
  line: { flexDirection: 'row', gap: 8, paddingVertical: 2 },
  text: { fontSize: 11, lineHeight: 15, color: colors.text },
  small: { fontSize: 10, lineHeight: 13, color: '#455A54' },
  strong: { fontSize: 11, lineHeight: 15, fontWeight: fontWeight.bold, color: colors.text },
  figure: { fontVariant: ['tabular-nums'], textAlign: 'right' },
  headText: { fontSize: 10, lineHeight: 14, fontWeight: fontWeight.bold, color: '#455A54' },
  head: { borderBottomColor: '#7C8682' },
  day: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: GAP,
    paddingVertical: 4,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  remarks: { flex: 1, minWidth: 0, paddingLeft: 2 },
  total: { borderTopWidth: 1, borderTopColor: colors.text, borderBottomWidth: 0 },
  foot: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  cheer: { fontSize: 12, fontStyle: 'italic', fontWeight: fontWeight.bold, color: INK },
});
