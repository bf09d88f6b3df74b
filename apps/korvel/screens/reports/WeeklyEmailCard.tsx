/*
 * Shows and edits the settings of the weekly report e-mail, and can send the report at once.
 * Stored settings, the last send and a possible sender problem are loaded separately; edits lie in
 * local state on top of the stored settings until they are saved. Saving and sending both use the
 * merged result and share one action state, so one running blocks the buttons of both. Their
 * outcome goes into a single message, which also decides whether older errors are shown below it.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type WeeklyReportSettings,
  weeklyReportEmailService,
} from '@/apps/korvel/services/reports/weeklyReportEmailService';
import { fillText } from '@/platform/values/filledText';
import { nearTimeText, weekdaysIn } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitSwitch } from '@/ui/kit/KitSwitch';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, moduleColors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/** The week by e-mail: to whom, and on which day. */
export function WeeklyEmailCard({ branch }: { branch: BranchScope }) {
  const say = useVisibleText();
  // Tied to the settings domain, unlike the two loads below, which name no domain.
  const { value: stored } = useLoaded({
    of: branch,
    domains: ['settings'],
    load: () => weeklyReportEmailService.getSettings(branch),
  });
  // `again` is kept to reload this record after a manual send.
  const { value: last, again } = useLoaded({
    of: branch,
    load: () => weeklyReportEmailService.lastSend(branch),
  });
  // A text to show as it is when sending cannot work, otherwise something falsy.
  const { value: missing } = useLoaded({
    of: branch,
    load: () => weeklyReportEmailService.missingSender(branch),
  });
  // Holds just the edited fields. They stay here after a save, so the form keeps showing them
  // without waiting for the stored settings to be read again.
  const [changes, setChanges] = useState<Partial<WeeklyReportSettings>>({});
  const [message, setMessage] = useState<{ text: string; isBad?: boolean }>();
  // Failures of both actions end here; a thrown value that is not an Error gets the general text.
  const { action, act } = useAction<'save' | 'send'>((error) =>
    setMessage({ text: error instanceof Error ? error.message : 'Weekly report email failed.', isBad: true }),
  );
  // Placed after all hooks. Without stored settings there is nothing to lay the edits on, so the
  // card stays hidden.
  if (!stored) return null;
  // Edits win over stored values: a stored dayOfWeek of 1 with an edit of 3 gives 3, while
  // untouched fields keep their stored value.
  const settings = { ...stored, ...changes };
  // Clears the message first, since "Saved." would no longer be true of the form after an edit.
  const change = (next: Partial<WeeklyReportSettings>) => {
    setMessage(undefined);
    setChanges({ ...changes, ...next });
  };
  const save = () =>
    act('save', async () => {
      // Writes the whole merged settings, not just the edited fields.
      await weeklyReportEmailService.saveSettings(branch, settings);
      setMessage({ text: 'Saved.' });
    });
  const send = () =>
    act('send', async () => {
      // Sends with the settings on screen, so an unsaved recipient is used without being stored by
      // this call. A false result is no failure: it means a send took place a moment ago. If the
      // call throws, neither the message below nor the reload is reached.
      const isSent = await weeklyReportEmailService.sendNow(branch, settings);
      setMessage({ text: isSent ? 'The report is on its way.' : 'It was sent a moment ago.' });
      again();
    });
  // The weekday's index in weekdaysIn is what gets stored as dayOfWeek, so that list's order must
  // not change. Below the buttons, a sender problem matters only while the switch is on, and is
  // dropped if the message already says the same. The last send's error appears only with no such
  // problem and no message.
  return (
    <KitSectionCard title="Automatic Weekly Email">
      <View style={atoms.gapMd}>
        <View style={atoms.lineMd}>
          <View style={atoms.words}>
            <AppText style={atoms.semibold}>Send automatically every week</AppText>
            <AppText muted variant="caption">
              Sales, transactions, remittances, expenses, bills, inventory, customers, and employees are
              included.
            </AppText>
          </View>
          <KitSwitch
            name="Send automatically every week"
            value={settings.enabled}
            onChange={(enabled) => change({ enabled })}
          />
        </View>
        <TextField
          label="Recipient email"
          value={settings.recipientEmail}
          onChangeText={(recipientEmail) => change({ recipientEmail })}
          keyboardType="email-address"
          autoCapitalize="none"
        />
        <View style={atoms.gapXs}>
          <AppText style={atoms.semibold}>Send day</AppText>
          <View style={styles.days}>
            {weekdaysIn(say).map((day, dayOfWeek) => (
              <Tappable
                key={day}
                {...markChosen(settings.dayOfWeek === dayOfWeek)}
                onPress={() => change({ dayOfWeek })}
                style={[styles.day, settings.dayOfWeek === dayOfWeek && styles.chosen]}
              >
                <AppText
                  translate={false}
                  style={[styles.dayText, settings.dayOfWeek === dayOfWeek && atoms.onBrand]}
                >
                  {day}
                </AppText>
              </Tappable>
            ))}
          </View>
        </View>
        <View style={atoms.wrap}>
          <KitButton
            label="Save schedule"
            busy={action === 'save'}
            disabled={action !== null}
            onPress={save}
          />
          <KitButton
            tone="secondary"
            label="Send this week now"
            busy={action === 'send'}
            disabled={action !== null}
            onPress={send}
          />
        </View>
        {message ? (
          <AppText role="status" style={message.isBad && atoms.danger}>
            {message.text}
          </AppText>
        ) : null}
        {settings.enabled && missing ? (
          message?.text === missing ? null : (
            <AppText style={atoms.danger}>{missing}</AppText>
          )
        ) : last?.error && !message ? (
          <View>
            <AppText style={atoms.danger}>The last report could not be sent.</AppText>
            <AppText variant="caption">{last.error}</AppText>
          </View>
        ) : null}
        {last?.sentAt ? (
          <AppText muted variant="caption">
            {fillText('Last sent {time}.', { time: nearTimeText(last.sentAt) })}
          </AppText>
        ) : null}
      </View>
    </KitSectionCard>
  );
}

/**
 * Each day takes an equal part of the row through `flex: 1`.
 */
const styles = StyleSheet.create({
  days: { flexDirection: 'row', gap: 4 },
  day: {
    flex: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  chosen: { borderColor: moduleColors.reports.primary, backgroundColor: moduleColors.reports.primary },
  dayText: { fontSize: 12.5, fontWeight: fontWeight.semibold, paddingHorizontal: spacing.xs },
});
