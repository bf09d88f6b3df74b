import ChevronDown from 'lucide-react-native/icons/chevron-down';
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { moveFocus, useRovingFocus } from '@/ui/rovingFocus';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';
import {
  formatLongDate,
  formatMonth,
  monthGrid,
  monthInYear,
  startOfMonth,
  toDateOnly,
  today,
  yearChoices,
} from './calendarDates';
import { PickerActions, pickerActionStyles } from './PickerActions';

export interface CalendarCardProps {
  selected: Date | null;
  allowClear: boolean;
  /** "YYYY-MM-DD", or the empty text from "Clear". */
  onChoose: (value: string) => void;
}

export function CalendarCard({ selected, allowClear, onChoose }: CalendarCardProps) {
  const [month, setMonth] = useState(() => startOfMonth(selected ?? today()));
  const [choosingYear, setChoosingYear] = useState(false);
  const title = useRef<View>(null);
  return (
    <>
      <View style={styles.header}>
        <MonthButton mark="‹" name="Previous month" onPress={() => setMonth(startOfMonth(month, -1))} />
        <Tappable
          ref={title}
          aria-label={choosingYear ? 'Back to days' : 'Choose year'}
          onPress={() => setChoosingYear(!choosingYear)}
          style={styles.titleButton}
          hoveredStyle={atoms.softer}
        >
          <View style={styles.titleLine}>
            <AppText numberOfLines={1} style={styles.title}>
              {formatMonth(month)}
            </AppText>
            <ChevronDown size={16} color={colors.text} strokeWidth={2.6} />
          </View>
          <AppText numberOfLines={1} style={styles.hint}>
            {choosingYear ? 'Tap a year' : 'Tap the year to jump'}
          </AppText>
        </Tappable>
        <MonthButton mark="›" name="Next month" onPress={() => setMonth(startOfMonth(month, 1))} />
      </View>
      {choosingYear ? (
        <YearList
          shown={month.getFullYear()}
          selected={selected?.getFullYear()}
          onChoose={(year) => {
            setMonth(monthInYear(month, year));
            setChoosingYear(false);
            moveFocus(title.current);
          }}
        />
      ) : (
        <DayGrid month={month} selected={selected} onChoose={onChoose} />
      )}
      <PickerActions onClear={allowClear ? () => onChoose('') : undefined}>
        <Tappable
          onPress={() => onChoose(toDateOnly(today()))}
          style={[pickerActionStyles.action, atoms.soft]}
        >
          <AppText style={[pickerActionStyles.label, styles.takeTodayLabel]}>Today</AppText>
        </Tappable>
      </PickerActions>
    </>
  );
}

function MonthButton({ mark, name, onPress }: { mark: string; name: string; onPress: () => void }) {
  return (
    <Tappable aria-label={name} onPress={onPress} style={styles.monthButton} hoveredStyle={atoms.soft}>
      <AppText style={styles.monthMark}>{mark}</AppText>
    </Tappable>
  );
}

interface DayGridProps {
  month: Date;
  selected: Date | null;
  onChoose: (value: string) => void;
}

function DayGrid({ month, selected, onChoose }: DayGridProps) {
  const { emptyCells, days } = monthGrid(month);
  const selectedDay = selected && toDateOnly(selected);
  const todayDay = toDateOnly(today());
  const keys = days.map(toDateOnly);
  const current = keys.indexOf(selectedDay && keys.includes(selectedDay) ? selectedDay : todayDay);
  const focusProps = useRovingFocus({ count: days.length, current, columns: 7 });
  const grid = useRef<ScrollView>(null);
  return (
    <ScrollView
      ref={grid}
      // In a window that is lower than the month, the current week shows first.
      onLayout={({ nativeEvent }) =>
        grid.current?.scrollTo({
          y: (Math.floor((emptyCells + Math.max(0, current)) / 7) * nativeEvent.layout.width) / 7,
          animated: false,
        })
      }
      style={styles.month}
    >
      <View style={styles.week}>
        {weekdays.map((weekday) => (
          <AppText key={weekday} style={[styles.cell, styles.weekday]}>
            {weekday}
          </AppText>
        ))}
      </View>
      <View style={styles.week}>
        {Array.from({ length: emptyCells }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: empty cells are all alike
          <View key={`empty-${index}`} style={styles.cell} />
        ))}
        {days.map((date, index) => {
          const day = keys[index] ?? toDateOnly(date);
          const isSelected = day === selectedDay;
          const isToday = day === todayDay && !isSelected;
          return (
            <View key={day} style={styles.cell}>
              <Tappable
                {...focusProps(index)}
                aria-label={formatLongDate(date)}
                hitSlop={2}
                {...markChosen(isSelected)}
                onPress={() => onChoose(day)}
                pressedStyle={styles.dimmed}
                hoveredStyle={!isSelected && atoms.soft}
                style={[styles.day, isToday && styles.today, isSelected && styles.chosen]}
              >
                <AppText
                  style={[styles.dayNumber, isToday && styles.todayNumber, isSelected && styles.chosenNumber]}
                >
                  {date.getDate()}
                </AppText>
              </Tappable>
            </View>
          );
        })}
      </View>
    </ScrollView>
  );
}

interface YearListProps {
  shown: number;
  selected: number | undefined;
  onChoose: (year: number) => void;
}

function YearList({ shown, selected, onChoose }: YearListProps) {
  const years = yearChoices(today().getFullYear(), selected);
  const shownIndex = years.indexOf(shown);
  const focusProps = useRovingFocus({ count: years.length, current: shownIndex, columns: yearColumns });
  const list = useRef<ScrollView>(null);
  return (
    <ScrollView
      ref={list}
      // Opens on the year that is shown, with a row above it.
      onLayout={() =>
        list.current?.scrollTo({
          y: (Math.floor(shownIndex / yearColumns) - 1) * yearRowHeight,
          animated: false,
        })
      }
      style={styles.years}
      contentContainerStyle={styles.yearGrid}
      nestedScrollEnabled
    >
      {years.map((year, index) => {
        const isShown = year === shown;
        return (
          <View key={year} style={styles.yearCell}>
            <Tappable
              {...focusProps(index)}
              aria-label={fillText('Year {year}', { year })}
              {...markChosen(isShown)}
              onPress={() => onChoose(year)}
              pressedStyle={styles.dimmed}
              hoveredStyle={!isShown && atoms.soft}
              style={[styles.year, isShown && styles.chosen]}
            >
              <AppText style={[styles.dayNumber, isShown && styles.chosenNumber]}>{year}</AppText>
            </Tappable>
          </View>
        );
      })}
    </ScrollView>
  );
}

const yearColumns = 3;
const yearRowHeight = 52;

const weekdays = ['Su', 'Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa'];

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs, marginBottom: spacing.sm },
  monthButton: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
  },
  monthMark: { color: colors.brandDark, fontSize: 26, lineHeight: 30, fontWeight: fontWeight.medium },
  titleButton: {
    flex: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
  },
  titleLine: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  title: { color: colors.text, fontSize: 16, lineHeight: 21, fontWeight: fontWeight.bold },
  hint: { color: colors.textMuted, fontSize: fontSize.caption, lineHeight: 15 },
  month: { flexGrow: 0, flexShrink: 1 },
  week: { flexDirection: 'row', flexWrap: 'wrap' },
  cell: { width: `${100 / 7}%`, padding: 2 },
  weekday: {
    color: colors.textMuted,
    fontSize: fontSize.caption,
    lineHeight: 20,
    fontWeight: fontWeight.semibold,
    textAlign: 'center',
  },
  day: {
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1.5,
    borderColor: 'transparent',
  },
  today: { borderColor: '#A5B4FC', backgroundColor: '#EEF2FF' },
  chosen: { borderColor: '#4BBCBC', backgroundColor: '#4BBCBC' },
  dimmed: { opacity: 0.72 },
  dayNumber: {
    color: colors.text,
    fontSize: fontSize.bodyLarge,
    fontWeight: fontWeight.medium,
    fontVariant: ['tabular-nums'],
  },
  todayNumber: { color: '#4338CA', fontWeight: fontWeight.bold },
  chosenNumber: { color: colors.textOnBrand, fontWeight: fontWeight.bold },
  years: { maxHeight: 280, flexGrow: 0, flexShrink: 1 },
  yearGrid: { flexDirection: 'row', flexWrap: 'wrap' },
  yearCell: { width: `${100 / yearColumns}%`, height: yearRowHeight, padding: 4 },
  year: {
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  takeTodayLabel: { color: colors.brandDark },
});
