import { useState } from 'react';
import { View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { ReminderPreferences } from '@/apps/korvel/offline/notifications/notificationStores';
import { reminderPreferenceService } from '@/apps/korvel/services/notifications/reminderPreferenceService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useAction } from '@/ui/useAction';

type Schedule = Exclude<keyof ReminderPreferences, 'rotateSeconds'>;

const daysBefore = (day: number) =>
  day === 0
    ? 'On the due date'
    : day === 1
      ? '1 day before'
      : fillText('{count} days before', { count: day });
const daysAfter = (day: number) =>
  day === 1 ? '1 day after' : fillText('{count} days after', { count: day });

const BEFORE = [14, 7, 3, 1, 0];
const AFTER = [1, 3, 7, 14, 30];

const SCHEDULES: ReadonlyArray<{ key: Schedule; title: string; days: readonly number[] }> = [
  { key: 'utangUpcomingDays', title: 'Utang: before it is due', days: BEFORE },
  { key: 'utangOverdueDays', title: 'Utang: once it is late', days: AFTER },
  { key: 'billUpcomingDays', title: 'Bills: before they are due', days: BEFORE },
  { key: 'billOverdueDays', title: 'Bills: once they are late', days: AFTER },
];

/** Asks on which days this device reminds people of what is due. */
export function ReminderPreferencesCard() {
  const { value: stored } = useLoaded({ of: 'reminders', load: reminderPreferenceService.get });
  const [changed, setChanged] = useState<Partial<ReminderPreferences>>({});
  const [isSaved, setSaved] = useState(false);
  const { action, act } = useAction<'save'>(sayFailure('This was not saved.'));
  if (!stored) return null;
  const shown = { ...stored, ...changed };

  const save = () =>
    act('save', async () => {
      setChanged(await reminderPreferenceService.save(changed));
      setSaved(true);
    });

  return (
    <KitSectionCard title="Reminder Frequency">
      <View style={atoms.gapMd}>
        <AppText muted>Choose the days on which Home and the notifications remind you.</AppText>
        {SCHEDULES.map(({ key, title, days }) => (
          <AdaptiveOptionSelector
            key={key}
            label={title}
            placeholder="Choose reminder days"
            options={days.map((day) => ({
              key: String(day),
              label: days === BEFORE ? daysBefore(day) : daysAfter(day),
            }))}
            selectedKeys={shown[key].map(String)}
            onSelectionChange={(keys) => {
              setSaved(false);
              setChanged({ ...changed, [key]: keys.map(Number).sort((a, b) => b - a) });
            }}
          />
        ))}
        {isSaved ? (
          <AppText role="status">
            Reminder schedule saved. Dashboard headlines and notifications will follow these selections.
          </AppText>
        ) : null}
        <KitButton label="Save Reminder Frequency" busy={action !== null} onPress={() => void save()} />
      </View>
    </KitSectionCard>
  );
}
