import ChevronLeft from 'lucide-react-native/icons/chevron-left';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Day } from '@/apps/korvel/offline/clinic/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { countByDay } from '@/apps/korvel/services/clinic/visits';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { weekdayAndDayText, weekdaysIn } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import {
  formatMonth,
  monthGrid,
  parseDateOnly,
  startOfMonth,
  toDateOnly,
  today,
} from '@/ui/forms/calendarDates';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { breakpoints, colors, fontWeight, radii, spacing } from '@/ui/tokens';

/** Weeks from Sunday on; null where another month has the place. */
function daysOf(month: Date): Array<Day | null> {
  const { emptyCells, days } = monthGrid(month);
  const gaps = (count: number) => Array.from({ length: count }, () => null);
  return [...gaps(emptyCells), ...days.map(toDateOnly), ...gaps((7 - ((emptyCells + days.length) % 7)) % 7)];
}

interface MonthViewProps {
  branch: BranchScope;
  chosen: Day;
  onDay: (day: Day) => void;
}

/** How full each day of a month is. */
export function MonthView({ branch, chosen, onDay }: MonthViewProps) {
  const say = useVisibleText();
  const [month, setMonth] = useState(() => startOfMonth(parseDateOnly(chosen) ?? today()));
  const shown = toDateOnly(month).slice(0, 7);
  const { value: counts } = useLoaded({
    of: branch,
    by: shown,
    domains: ['operations'],
    load: () => countByDay(branch, shown),
  });
  // A day of a phone's month has room for the number alone.
  const isNarrow = useWindowDimensions().width < breakpoints.mobile;
  const todays = philippineBusinessDate();
  const days = daysOf(month);
  const weeks = Array.from({ length: days.length / 7 }, (_, at) => days.slice(at * 7, at * 7 + 7));
  return (
    <ScrollView style={atoms.grow} contentContainerStyle={styles.page}>
      <View style={styles.head}>
        <KitIconButton
          aria-label="Previous month"
          icon={<ChevronLeft size={22} color={colors.text} />}
          onPress={() => setMonth(startOfMonth(month, -1))}
        />
        <AppText role="heading" variant="heading" style={atoms.centered}>
          {formatMonth(month)}
        </AppText>
        <KitIconButton
          aria-label="Next month"
          icon={<ChevronRight size={22} color={colors.text} />}
          onPress={() => setMonth(startOfMonth(month, 1))}
        />
      </View>
      <View style={styles.week}>
        {weekdaysIn(say).map((weekday) => (
          <AppText key={weekday} muted translate={false} variant="caption" style={styles.weekday}>
            {weekday}
          </AppText>
        ))}
      </View>
      {weeks.map((week, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the first weeks of two months are the same place
        <View key={at} style={styles.week}>
          {week.map((day, place) => {
            const count = (day && counts?.get(day)) || 0;
            return day ? (
              <Tappable
                key={day}
                aria-label={fillText('{date}: {count} visits', { date: weekdayAndDayText(day), count })}
                onPress={() => onDay(day)}
                style={[styles.day, count > 0 && styles.busy, day === todays && styles.today]}
              >
                <AppText translate={false} style={styles.number}>
                  {Number(day.slice(8))}
                </AppText>
                {count > 0 ? (
                  <AppText numberOfLines={1} adjustsFontSizeToFit style={styles.count}>
                    {isNarrow
                      ? String(count)
                      : count === 1
                        ? '1 visit'
                        : fillText('{count} visits', { count })}
                  </AppText>
                ) : null}
              </Tappable>
            ) : (
              // biome-ignore lint/suspicious/noArrayIndexKey: an empty place
              <View key={place} style={[styles.day, styles.gap]} />
            );
          })}
        </View>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { width: '100%', maxWidth: 900, alignSelf: 'center', padding: spacing.md, gap: 4 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  week: { flexDirection: 'row', gap: 4 },
  weekday: { flex: 1, textAlign: 'center' },
  day: {
    flex: 1,
    minWidth: 0,
    minHeight: 64,
    padding: 6,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  // As wide as a day, frame and all: else the 1st stands below another weekday.
  gap: { opacity: 0 },
  busy: { backgroundColor: '#FFF2A8', borderColor: '#E8D36A' },
  today: { borderWidth: 2, padding: 5, borderColor: colors.brand },
  number: { fontSize: 15, fontWeight: fontWeight.bold },
  count: { fontSize: 11, color: '#5A4A00' },
});
