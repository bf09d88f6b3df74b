import { useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useTableExport } from '@/apps/korvel/components/lists/useTableExport';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { deviceCode } from '@/apps/korvel/offline/devices/installationId';
import type { KitchenSlaSettings } from '@/apps/korvel/offline/kitchen/kitchenRecords';
import type { Branch } from '@/apps/korvel/services/orders/changeOrder';
import { kitchenOrderToneService, toneSettings } from '@/apps/korvel/services/preparation/kitchenOrderTone';
import { kitchenExport, kitchenQueueService } from '@/apps/korvel/services/preparation/kitchenQueueService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSwitch } from '@/ui/kit/KitSwitch';
import { colors, fontWeight } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const MINUTES = [
  ['greenMinutes', 'On time up to'],
  ['neutralMinutes', 'Waiting up to'],
  ['yellowMinutes', 'Late after'],
] as const;

type Minutes = Record<(typeof MINUTES)[number][0], string>;

interface KitchenSettingsProps {
  branch: Branch;
  sla: KitchenSlaSettings;
  onClose: () => void;
}

/**
 * Sets what a kitchen chooses once: when an order is late, and how it is told of a new one. Gives the day as
 * a file.
 */
export function KitchenSettings({ branch, sla, onClose }: KitchenSettingsProps) {
  const form = useForm<Minutes>({
    start: {
      greenMinutes: String(sla.greenMinutes),
      neutralMinutes: String(sla.neutralMinutes),
      yellowMinutes: String(sla.yellowMinutes),
    },
    check: (values) =>
      Object.fromEntries(
        MINUTES.filter(([name]) => !/^\d{1,3}$/.test(values[name].trim())).map(([name]) => [
          name,
          'Enter whole minutes.',
        ]),
      ),
    save: (values) =>
      kitchenQueueService.saveKitchenSla({
        ...sla,
        greenMinutes: Number(values.greenMinutes),
        neutralMinutes: Number(values.neutralMinutes),
        yellowMinutes: Number(values.yellowMinutes),
      }),
    failedTitle: 'SLA settings not saved',
    onSaved: onClose,
  });
  const { action, act } = useAction<'finish'>(sayFailure('Queue not updated'));
  const { value: code } = useLoaded({
    of: 'device',
    load: async () => deviceCode(await getOrCreateDeviceId()),
  });
  const { value: old = 0 } = useLoaded({
    of: branch,
    domains: ['operations'],
    load: async () => (await kitchenQueueService.listOld(branch)).length,
  });
  const { outcome, save } = useTableExport(kitchenExport(), () => kitchenQueueService.listToday(branch));
  return (
    <FormDialog form={form} title="Kitchen settings" saveLabel="Save" onClose={onClose}>
      <Tone />
      <AppText role="heading" style={styles.heading}>
        Minutes of waiting
      </AppText>
      <View style={atoms.row}>
        {MINUTES.map(([name, label]) => (
          <View key={name} style={atoms.fill}>
            <TextField label={label} inputMode="numeric" selectTextOnFocus {...form.text(name)} />
          </View>
        ))}
      </View>
      {old > 0 ? (
        <KitButton
          tone="secondary"
          label={fillText('Finish orders older than an hour ({count})', { count: old })}
          busy={action !== null}
          onPress={() =>
            act('finish', async () => {
              await kitchenQueueService.finishOld(branch);
              onClose();
            })
          }
        />
      ) : null}
      <AppText role="heading" style={styles.heading}>
        Orders of today
      </AppText>
      <View style={atoms.row}>
        <KitButton tone="secondary" label="CSV" onPress={save('csv')} style={atoms.fill} />
        <KitButton tone="secondary" label="PDF" onPress={save('pdf')} style={atoms.fill} />
      </View>
      {outcome ? <AppText role="status">{outcome}</AppText> : null}
      {code ? (
        <AppText muted variant="caption">
          {fillText('This display is {code} among the connected devices.', { code })}
        </AppText>
      ) : null}
    </FormDialog>
  );
}

function Tone() {
  const tone = useSyncExternalStore(toneSettings.subscribe, toneSettings.peek, toneSettings.peek);
  if (!tone) return null;
  const { enabled, title } = tone;
  return (
    <>
      <View style={atoms.lineMd}>
        <AppText style={[styles.heading, atoms.fill]}>Sound for new orders</AppText>
        <KitSwitch
          name="Sound for new orders"
          value={enabled}
          onChange={(next) => kitchenOrderToneService.save({ ...tone, enabled: next })}
        />
      </View>
      <View style={atoms.row}>
        <KitButton
          tone="secondary"
          label="Try the sound"
          onPress={() => kitchenOrderToneService.play(true)}
          style={atoms.fill}
        />
        {kitchenOrderToneService.canChoose() ? (
          <KitButton
            tone="secondary"
            label={title}
            accessibilityLabel="Choose the sound"
            onPress={() => kitchenOrderToneService.choose()}
            style={atoms.fill}
          />
        ) : null}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  heading: { fontSize: 16, fontWeight: fontWeight.bold, color: colors.text },
});
