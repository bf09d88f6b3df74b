import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { clinicCalendar } from '@/apps/korvel/services/clinic/calendar';
import { type Hours, saveHours } from '@/apps/korvel/services/clinic/schedule';
import { readDays } from '@/apps/korvel/services/clinic/visits';
import { connectGoogleDrive } from '@/apps/korvel/services/printing/google/googleAccount';
import { isGDriveConfigured } from '@/apps/korvel/services/printing/google/googleAuthorization';
import { loadTokens } from '@/apps/korvel/services/printing/google/googleTokens';
import { notify } from '@/platform/device/dialogs';
import { dayAfter, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TimeDropdown } from '@/ui/forms/TimeDropdown';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const HERE = '/korvel/clinic-appointments?tab=settings&calendar=connected';
/** Further ahead than anybody books. */
const AHEAD_DAYS = 370;
const NOT_SET_UP =
  'Google Calendar has not been set up for this version of the app. Please contact your administrator to enable it.';

interface SettingsViewProps {
  branch: BranchScope;
  hours: Hours;
}

/** When the clinic is open, and the calendar that its visits go into. */
export const SettingsView = ({ branch, hours }: SettingsViewProps) => (
  <ScrollView style={atoms.grow} contentContainerStyle={styles.page}>
    <HoursCard key={JSON.stringify(hours)} branch={branch} hours={hours} />
    <CalendarCard branch={branch} />
  </ScrollView>
);

function HoursCard({ branch, hours }: SettingsViewProps) {
  const form = useForm({
    start: { opensAt: hours.opensAt, closesAt: hours.closesAt },
    async save(values) {
      await saveHours(branch, { ...hours, ...values });
      notify('Saved', 'Clinic business hours updated.');
    },
    failedTitle: 'Business hours not saved',
  });
  return (
    <KitSectionCard title="Appointment settings">
      <View style={atoms.gapMd}>
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
        <View style={atoms.wrapMd}>
          <View style={styles.half}>
            <TimeDropdown label="Clinic opens" compact allowClear={false} {...form.choice('opensAt')} />
          </View>
          <View style={styles.half}>
            <TimeDropdown label="Clinic closes" compact allowClear={false} {...form.choice('closesAt')} />
          </View>
        </View>
        <KitButton label="Save business hours" busy={form.isSaving} onPress={() => void form.submit()} />
      </View>
    </KitSectionCard>
  );
}

function CalendarCard({ branch }: { branch: BranchScope }) {
  const [turn, setTurn] = useState(0);
  const { value: state } = useLoaded({
    of: branch,
    by: turn,
    async load() {
      const [settings, waiting, tokens] = await Promise.all([
        clinicCalendar.getSettings(),
        clinicCalendar.pendingCount(),
        loadTokens(),
      ]);
      return { ...settings, waiting, isSignedIn: tokens !== null };
    },
  });
  const { action, act } = useAction<'connect' | 'sync' | 'off'>(sayFailure('Google Calendar not connected'));
  const run = (name: 'connect' | 'sync' | 'off', work: () => Promise<unknown>) => () =>
    void act(name, () => work().finally(() => setTurn((current) => current + 1)));

  async function connect() {
    const failed = (reason: string) => notify('Google Calendar not connected', reason);
    if (!isGDriveConfigured()) return failed(NOT_SET_UP);
    // A browser leaves the page for Google's, and comes back to another: what is to be sent has to wait before.
    const today = philippineBusinessDate();
    const { visits } = await readDays(branch, today, dayAfter(today, AHEAD_DAYS));
    await clinicCalendar.queue(...visits.filter(({ status }) => status !== 'cancelled'));
    const connection = await connectGoogleDrive({ returnPath: HERE });
    if (!connection.ok) return failed(connection.reason);
    return notify('Google Calendar connected', await clinicCalendar.connected());
  }

  async function sync() {
    const { synced, remaining, reason } = await clinicCalendar.syncPending();
    const counts = fillText('{synced} synced · {remaining} queued.', { synced, remaining });
    notify(remaining > 0 ? 'Saved for retry' : 'Calendar synced', reason ? `${counts} ${reason}` : counts);
  }

  return (
    <KitSectionCard title="Google Calendar · one-click setup">
      <View style={atoms.gapMd}>
        <AppText muted>
          Appointments always save in Solvani first. Connect once to enable automatic sync, queue current
          appointments, and keep future appointments safely queued whenever offline. Calendar titles remain
          generic so patient details stay inside Solvani.
        </AppText>
        {state?.enabled ? (
          <>
            {state.isSignedIn ? (
              <AppText style={atoms.semibold}>✓ Google Calendar sync enabled</AppText>
            ) : null}
            <AppText muted>
              {!state.isSignedIn
                ? 'Google sign-in needs to be renewed.'
                : state.waiting > 0
                  ? fillText('{count} appointment(s) safely waiting for internet.', { count: state.waiting })
                  : 'All queued appointments are synced.'}
            </AppText>
          </>
        ) : null}
        <View style={atoms.line}>
          {state?.enabled && state.isSignedIn ? (
            <KitButton
              compact
              tone="secondary"
              label="Sync now"
              busy={action === 'sync'}
              onPress={run('sync', sync)}
            />
          ) : (
            <KitButton
              tone="secondary"
              label={action === 'connect' ? 'Connecting…' : 'Connect Google Calendar'}
              disabled={action !== null}
              onPress={run('connect', connect)}
              style={atoms.grow}
            />
          )}
          {state?.enabled ? (
            <KitButton
              compact
              tone="quiet"
              label="Turn off"
              onPress={run('off', () =>
                clinicCalendar.saveSettings({ enabled: false, syncAutomatically: false }),
              )}
            />
          ) : null}
        </View>
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  page: { width: '100%', maxWidth: 700, alignSelf: 'center', padding: spacing.lg, gap: spacing.lg },
  half: { flexGrow: 1, flexBasis: 200 },
});
