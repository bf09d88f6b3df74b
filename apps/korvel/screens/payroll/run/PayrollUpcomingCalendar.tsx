import ChevronLeft from 'lucide-react-native/icons/chevron-left';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { labelOf, PAY_SCHEDULES } from '@/apps/korvel/components/employees/staffTexts';
import { useBusinessDay } from '@/apps/korvel/components/sync/useBusinessDay';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { datesBetween } from '@/apps/korvel/services/attendance/weekSheet';
import { isPayday } from '@/apps/korvel/services/payroll/payWindow';
import { dayAfter, dayText } from '@/platform/values/businessDate';
import { dateFormat } from '@/platform/values/dateFormat';
import { fillText } from '@/platform/values/filledText';
import { weekdaysIn } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii } from '@/ui/tokens';

const LOADS = [
  { least: 4, soft: '#FEECEC', ink: '#B91C1C', label: '4+ employees' },
  { least: 1, soft: '#FEF6E0', ink: '#9A5200', label: '1–3 employees' },
  { least: 0, soft: '#EAF1FF', ink: '#1D4FC7', label: '0 · no payroll' },
] as const;
const loadOf = (count: number) => LOADS.find(({ least }) => count >= least) ?? LOADS[2];

const monthName = dateFormat('en-PH', { month: 'long', year: 'numeric', timeZone: 'UTC' });

export interface PayrollUpcomingCalendarProps {
  employees: ReadonlyArray<Pick<Employee, 'id' | 'fullName' | 'paySchedule' | 'payrollScheduleRule'>>;
  /** Called when a day is pressed, which also opens the list of who is paid on it. */
  onDatePress?: (date: string) => void;
}

/** Shows on which days of a month how many people are to be paid. */
export function PayrollUpcomingCalendar({ employees, onDatePress }: PayrollUpcomingCalendarProps) {
  const say = useVisibleText();
  const today = useBusinessDay();
  const [first, setFirst] = useState(`${today.slice(0, 7)}-01`);
  const [chosen, setChosen] = useState<string>();
  const next = `${dayAfter(first, 31).slice(0, 7)}-01`;
  const dates = datesBetween(first, dayAfter(next, -1));
  const before = new Date(`${first}T00:00:00Z`).getUTCDay();
  const paidOn = (date: string) => employees.filter((employee) => isPayday(employee, date));

  function turn(to: string) {
    setFirst(`${to.slice(0, 7)}-01`);
    setChosen(undefined);
  }

  const paid = chosen ? paidOn(chosen) : [];
  return (
    <View style={atoms.gapSm}>
      <View style={atoms.line}>
        <KitIconButton
          aria-label="Previous month"
          icon={<ChevronLeft size={18} color={colors.brandDark} />}
          onPress={() => turn(dayAfter(first, -1))}
        />
        <AppText aria-live="polite" style={[atoms.fill, atoms.centered, atoms.semibold]}>
          {monthName.format(new Date(`${first}T00:00:00Z`))}
        </AppText>
        <KitIconButton
          aria-label="Next month"
          icon={<ChevronRight size={18} color={colors.brandDark} />}
          onPress={() => turn(next)}
        />
      </View>
      <View style={styles.grid}>
        {weekdaysIn(say).map((weekday) => (
          <AppText key={weekday} muted translate={false} variant="caption" style={styles.weekday}>
            {weekday}
          </AppText>
        ))}
        {Array.from({ length: before }, (_, index) => `blank-${index}`).map((key) => (
          <View key={key} style={styles.slot} />
        ))}
        {dates.map((date) => {
          const count = paidOn(date).length;
          const { soft, ink } = loadOf(count);
          const name = fillText(
            count === 1 ? '{date}, {count} employee on payroll' : '{date}, {count} employees on payroll',
            { date: dayText(date), count },
          );
          return (
            <View key={date} style={styles.slot}>
              <Tappable
                aria-label={name}
                onPress={() => {
                  setChosen(date);
                  onDatePress?.(date);
                }}
                style={[
                  styles.day,
                  { backgroundColor: soft, borderColor: date === today || date === chosen ? ink : soft },
                ]}
              >
                <AppText translate={false} style={[styles.number, { color: ink }]}>
                  {Number(date.slice(8))}
                </AppText>
                <AppText translate={false} style={[styles.count, { color: ink }]}>
                  {count || ' '}
                </AppText>
              </Tappable>
            </View>
          );
        })}
      </View>
      <View style={atoms.wrapMd}>
        {LOADS.toReversed().map(({ label, ink }) => (
          <View key={label} style={atoms.line}>
            <View style={[styles.dot, { backgroundColor: ink }]} />
            <AppText muted variant="caption">
              {label}
            </AppText>
          </View>
        ))}
      </View>
      {chosen ? (
        <KitSectionCard title={dayText(chosen)} actionLabel="Close" onAction={() => setChosen(undefined)}>
          {paid.length === 0 ? (
            <AppText muted>No employees are scheduled for payroll this date.</AppText>
          ) : null}
          {paid.map(({ id, fullName, paySchedule }, index) => (
            <KitListRow
              key={id}
              translate={false}
              title={fullName}
              right={say(labelOf(PAY_SCHEDULES, paySchedule ?? 'semi_monthly') ?? '')}
              last={index === paid.length - 1}
            />
          ))}
        </KitSectionCard>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap' },
  weekday: { width: `${100 / 7}%`, textAlign: 'center' },
  slot: { width: `${100 / 7}%`, padding: 2 },
  day: {
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: radii.sm,
  },
  number: { fontSize: 13, lineHeight: 16, fontWeight: fontWeight.semibold },
  count: { fontSize: 11, lineHeight: 13 },
  dot: { width: 9, height: 9, borderRadius: 5 },
});
