import { useState } from 'react';
import { View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { ReminderPreferences } from '@/apps/korvel/offline/notifications/notificationStores';
import { reminderPreferenceService } from '@/apps/korvel/services/notifications/reminderPreferenceService';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useAction } from '@/ui/useAction';

type Schedule = Exclude<keyof ReminderPreferences, 'rotateSeconds'>;

const BEFORE = [
  { key: '14', label: '2 weeks before' },
  { key: '7', label: '1 week before' },
  { key: '3', label: '3 days before' },
  { key: '1', label: 'Day before' },
  { key: '0', label: 'Due date' },
];
const AFTER = [
  { key: '1', label: '1 day overdue' },
  { key: '3', label: '3 days overdue' },
  { key: '7', label: '1 week overdue' },
  { key: '14', label: '2 weeks overdue' },
  { key: '30', label: '1 month overdue' },
];

const SCHEDULES: ReadonlyArray<{ key: Schedule; title: string; days: typeof BEFORE }> = [
  { key: 'utangUpcomingDays', title: 'Utang — before payment is due', days: BEFORE },
  { key: 'utangOverdueDays', title: 'Utang — after payment is overdue', days: AFTER },
  { key: 'billUpcomingDays', title: 'Bills — before payment is due', days: BEFORE },
  { key: 'billOverdueDays', title: 'Bills — after payment is overdue', days: AFTER },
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
            options={days}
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
