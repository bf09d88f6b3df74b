import ChevronLeft from 'lucide-react-native/icons/chevron-left';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { RemovalButton } from '@/apps/korvel/components/forms/RemovalButton';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type { BlockedTime, ClockTime, Day } from '@/apps/korvel/offline/clinic/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type Hours, unblockTime } from '@/apps/korvel/services/clinic/schedule';
import { readDays } from '@/apps/korvel/services/clinic/visits';
import { dayAfter, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText, joined } from '@/platform/values/filledText';
import { clockSpanText, shortDayText, weekdayAndDayText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Plus } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { markChosen, Tappable } from '@/ui/Tappable';
import { breakpoints, colors, radii, spacing } from '@/ui/tokens';
import { BlockHoursForm, type BlockStart } from './BlockHoursForm';
import type { BookingStart } from './bookingStart';
import { ScheduleGrid } from './ScheduleGrid';
import type { VisitActs } from './useVisitActs';
import { VisitList } from './VisitList';

const MODES = [
  { key: 'day', label: 'Day', days: 1 },
  { key: 'three_days', label: '3 Days', days: 3 },
  { key: 'week', label: 'Week', days: 7 },
] as const;

interface ScheduleViewProps {
  branch: BranchScope;
  hours: Hours;
  day: Day;
  onDay: (day: Day) => void;
  onBook: (start: BookingStart) => void;
  acts: VisitActs;
  /** The schedule stands beside the queue, and shows the days alone. */
  isAside?: boolean;
}

/** When who is seen, and when nobody is. */
export function ScheduleView({
  branch,
  hours,
  day,
  onDay,
  onBook,
  acts,
  isAside = false,
}: ScheduleViewProps) {
  const isNarrow = useWindowDimensions().width < breakpoints.mobile;
  const [mode, setMode] = useState<(typeof MODES)[number]['key']>(isNarrow ? 'day' : 'three_days');
  const [isWhole, setWhole] = useState(false);
  const [blocking, setBlocking] = useState<BlockStart>();
  const mayBook = useCan(clinicRights.manage);
  const mayBlock = useCan(clinicRights.setHours);
  const count = MODES.find(({ key }) => key === mode)?.days ?? 1;
  const days = Array.from({ length: count }, (_, index) => dayAfter(day, index));
  const { value: found } = useLoaded({
    of: branch,
    by: [day, count],
    domains: ['operations', 'clinic'],
    load: () => readDays(branch, day, days.at(-1)),
  });
  const opens = isWhole ? 0 : Number(hours.opensAt.slice(0, 2));
  const closes = isWhole
    ? 24
    : Math.ceil(Number(hours.closesAt.slice(0, 2)) + Number(hours.closesAt.slice(3)) / 60);
  const ofDay = found?.visits.filter(({ date }) => date === day) ?? [];
  const blocked = found?.blocked.filter(({ date }) => date === day) ?? [];
  const book = (date: Day, startTime: ClockTime) => {
    onDay(date);
    if (mayBook) onBook({ date, startTime });
  };

  return (
    <ScrollView style={atoms.grow} contentContainerStyle={styles.page}>
      {isAside ? null : (
        <View style={atoms.words}>
          <AppText role="heading" variant="heading">
            {weekdayAndDayText(day)}
          </AppText>
          <AppText muted>
            {fillText('{count} appointment(s) on selected day', { count: ofDay.length })}
          </AppText>
        </View>
      )}
      <View style={atoms.lineWrap}>
        <View style={atoms.line}>
          <KitIconButton
            aria-label="Previous"
            icon={<ChevronLeft size={22} color={colors.text} />}
            onPress={() => onDay(dayAfter(day, -count))}
          />
          <KitButton compact tone="secondary" label="Today" onPress={() => onDay(philippineBusinessDate())} />
          <KitIconButton
            aria-label="Next"
            icon={<ChevronRight size={22} color={colors.text} />}
            onPress={() => onDay(dayAfter(day, count))}
          />
        </View>
        {isAside ? null : (
          <View style={[atoms.lineWrap, styles.modes]}>
            {MODES.map(({ key, label }) => (
              <Chip key={key} label={label} isChosen={key === mode} onPress={() => setMode(key)} />
            ))}
            <Chip
              label={isWhole ? '24 Hours' : 'Business Hours'}
              isChosen={isWhole}
              onPress={() => setWhole(!isWhole)}
            />
          </View>
        )}
        <View style={styles.acts}>
          {mayBlock && !isAside ? (
            <KitButton
              compact
              tone="secondary"
              label="Block hours"
              onPress={() => setBlocking({ date: day })}
            />
          ) : null}
          {mayBook ? (
            <KitButton
              compact
              label="Appointment"
              icon={<Plus size={18} color={colors.textOnBrand} />}
              onPress={() => onBook({ date: day })}
            />
          ) : null}
        </View>
      </View>
      {found ? (
        <ScheduleGrid
          days={days}
          found={found}
          opens={opens}
          closes={closes}
          chosen={day}
          onDay={onDay}
          onVisit={(id) => {
            const visit = found.visits.find((each) => each.id === id);
            if (visit && mayBook) onBook({ visit });
          }}
          onHour={book}
          onHoldHour={
            mayBlock ? (date, startTime, endTime) => setBlocking({ date, startTime, endTime }) : undefined
          }
        />
      ) : (
        <LoadingSpinner />
      )}
      {isAside || !found ? null : (
        <View style={styles.list}>
          {blocked.map((block) => (
            <BlockedRow key={block.id} branch={branch} block={block} mayRemove={mayBlock} />
          ))}
          {ofDay.length === 0 ? (
            <AppText muted style={atoms.centered}>
              No appointments on the selected date.
            </AppText>
          ) : (
            <VisitList visits={ofDay} clashes={found.clashes} acts={acts} isDetailed />
          )}
        </View>
      )}
      {blocking ? (
        <BlockHoursForm branch={branch} start={blocking} onClose={() => setBlocking(undefined)} />
      ) : null}
    </ScrollView>
  );
}

interface ChipProps {
  label: string;
  isChosen: boolean;
  onPress: () => void;
}

const Chip = ({ label, isChosen, onPress }: ChipProps) => (
  <Tappable {...markChosen(isChosen)} onPress={onPress} style={[styles.chip, isChosen && styles.chosen]}>
    <AppText style={atoms.semibold}>{label}</AppText>
  </Tappable>
);

interface BlockedRowProps {
  branch: BranchScope;
  block: BlockedTime;
  mayRemove: boolean;
}

function BlockedRow({ branch, block, mayRemove }: BlockedRowProps) {
  const { id, date, startTime, endTime, providerName, reason } = block;
  return (
    <View style={styles.blocked}>
      <View style={atoms.words}>
        <AppText style={atoms.semibold}>
          {providerName
            ? fillText('{time} · {provider}', {
                time: clockSpanText(startTime, endTime),
                provider: providerName,
              })
            : fillText('{time} · all providers', { time: clockSpanText(startTime, endTime) })}
        </AppText>
        <AppText muted translate={!reason}>
          {reason || 'Blocked hours'}
        </AppText>
      </View>
      {mayRemove ? (
        <RemovalButton
          label="Remove block"
          title="Remove blocked hours?"
          message={joined(shortDayText(date), clockSpanText(startTime, endTime), providerName)}
          confirmLabel="Remove"
          cancelLabel="Keep"
          failedTitle="The hours are still blocked"
          remove={() => unblockTime(branch, id)}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { padding: spacing.md, gap: spacing.md },
  modes: { maxWidth: '100%' },
  acts: { flexDirection: 'row', gap: spacing.sm, marginLeft: 'auto' },
  chip: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: radii.pill,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  chosen: { borderWidth: 2, borderColor: colors.brand, backgroundColor: '#DDF2EE' },
  list: { gap: spacing.xs },
  blocked: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: '#F8F6FE',
  },
});
