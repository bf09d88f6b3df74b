import CalendarDays from 'lucide-react-native/icons/calendar-days';
import ChevronDown from 'lucide-react-native/icons/chevron-down';
import ChevronLeft from 'lucide-react-native/icons/chevron-left';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { labelOf, PAY_SCHEDULES } from '@/apps/korvel/components/employees/staffTexts';
import type { Employee, PaySchedule } from '@/apps/korvel/offline/employees/types';
import {
  firstWindow,
  type PayWindow,
  windowAfter,
  windowBefore,
  windowLike,
  windowText,
} from '@/apps/korvel/services/payroll/payWindow';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { opensDialog, Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { PayrollUpcomingCalendar } from './PayrollUpcomingCalendar';

export interface WindowBarProps {
  window: PayWindow;
  /** Whose paydays the calendar shows. */
  people: readonly Employee[];
  onChange: (window: PayWindow) => void;
}

/** The days that are paid together, and the way to those before and after. */
export function WindowBar({ window, people, onChange }: WindowBarProps) {
  const say = useVisibleText();
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={styles.bar}>
      <KitIconButton
        aria-label="Earlier days"
        icon={<ChevronLeft size={20} color={colors.brandDark} />}
        onPress={() => onChange(windowBefore(window))}
      />
      <Tappable
        {...opensDialog}
        onPress={() => setOpen(true)}
        hoveredStyle={atoms.softer}
        style={styles.window}
      >
        <CalendarDays size={18} color={colors.brandDark} />
        <View style={atoms.fill}>
          <AppText numberOfLines={1} adjustsFontSizeToFit style={atoms.semibold}>
            {windowText(window)}
          </AppText>
          <AppText translate={false} muted variant="caption" numberOfLines={1}>
            {say(labelOf(PAY_SCHEDULES, window.mode) ?? '')}
          </AppText>
        </View>
        <ChevronDown size={18} color={colors.brandDark} />
      </Tappable>
      <KitIconButton
        aria-label="Later days"
        icon={<ChevronRight size={20} color={colors.brandDark} />}
        onPress={() => onChange(windowAfter(window))}
      />
      {isOpen ? (
        <WindowDialog
          window={window}
          people={people}
          onChange={(next) => {
            setOpen(false);
            onChange(next);
          }}
          onClose={() => setOpen(false)}
        />
      ) : null}
    </View>
  );
}

function WindowDialog({ window, people, onChange, onClose }: WindowBarProps & { onClose: () => void }) {
  const [next, setNext] = useState(window);
  const { mode, startsAt, endsAt } = next;
  // Another day is paid as these are: many shops close their pay on other days than the 15th.
  const daysOf = (date: string, often: PaySchedule) =>
    often === window.mode ? windowLike(window, date) : firstWindow(people, date, often);
  const isRight = Boolean(startsAt && endsAt && startsAt <= endsAt);
  return (
    <KeyboardSafeFormModal
      visible
      title="Which days are paid?"
      onClose={onClose}
      maxWidth={480}
      preferredHeight={760}
      footer={
        <KitButton
          label="Show these days"
          disabled={!isRight}
          onPress={() => onChange(next)}
          style={atoms.grow}
        />
      }
    >
      <View style={atoms.gapMd}>
        <AdaptiveOptionSelector
          label="How often"
          options={PAY_SCHEDULES}
          selectedKey={mode}
          onSelect={(key) => setNext(daysOf(startsAt || window.startsAt, key as PaySchedule))}
        />
        <DateInput
          label="From"
          allowClear={false}
          value={startsAt}
          onChange={(date) => setNext({ ...next, startsAt: date })}
        />
        <DateInput
          label="To"
          allowClear={false}
          value={endsAt}
          error={isRight ? undefined : 'Choose a valid start and end date.'}
          onChange={(date) => setNext({ ...next, endsAt: date })}
        />
        <PayrollUpcomingCalendar employees={people} onDatePress={(date) => setNext(daysOf(date, mode))} />
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs, width: '100%', maxWidth: 440 },
  window: {
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
});
