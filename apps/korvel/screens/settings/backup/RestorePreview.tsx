import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { RecordCounts } from '@/apps/korvel/components/settings/backup/RecordCounts';
import { timeText } from '@/apps/korvel/screens/files/fileTexts';
import type {
  OpenedBackup,
  RestoreChoice,
  RestoreDeviceMode,
} from '@/apps/korvel/services/backup/applyRestore';
import { countsOf } from '@/apps/korvel/services/backup/backupForm';
import { requireOwnerAtCounter } from '@/apps/korvel/services/session/rights/ownersDeeds';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const MODES: ReadonlyArray<readonly [mode: RestoreDeviceMode, title: string, text: string]> = [
  ['replace_pos', 'Replace this POS', 'Restores its active cart, drawer, terminal, and operating data.'],
  [
    'new_pos',
    'New or different POS',
    'Restores business records but keeps this installation as a separate POS.',
  ],
  [
    'owner_monitor',
    'Monitoring phone',
    'Restores read-only records without copying a POS drawer or terminal identity.',
  ],
];

export interface RestorePreviewProps {
  backup: OpenedBackup;
  /** How many records stay newer, by their kind; undefined where everything becomes as it was. */
  staysNewer: Readonly<Record<string, number>> | undefined;
  onCancel: () => void;
  onRestore: (choice: RestoreChoice) => void;
}

export function RestorePreview({ backup, staysNewer, onCancel, onRestore }: RestorePreviewProps) {
  const { index, name } = backup;
  const session = useVerifiedKorvelSession();
  const say = useVisibleText();
  const [isOneBranch, setOneBranch] = useState(false);
  const [deviceMode, setDeviceMode] = useState<RestoreDeviceMode>('replace_pos');
  const ownBranch = index.businessId === session?.businessId ? session.branchId : undefined;

  async function ask() {
    const isSure = await confirm({
      title: 'Confirm Restore',
      message: fillText(
        staysNewer
          ? 'What is missing or broken on this device comes back from the backup of {time}. What was changed since then stays changed. What this device has now is saved as a backup first.'
          : isOneBranch
            ? 'This branch becomes as it was on {time}. What this device has now is saved as a backup first.'
            : 'This device becomes as it was on {time}. What it has now is saved as a backup first.',
        { time: timeText(index.exportedAt) },
      ),
      confirmLabel: 'Yes, Restore',
      destructive: true,
    });
    if (!isSure) return;
    try {
      await requireOwnerAtCounter('restore');
    } catch (refusal) {
      // Whoever only wanted to look must not read that a restore has failed.
      return void sayFailure('Nothing was changed')(refusal);
    }
    onRestore({ branchId: isOneBranch ? ownBranch : undefined, deviceMode });
  }

  return (
    <>
      <KitSectionCard title="Restore Preview">
        <View style={atoms.gapMd}>
          <View style={atoms.gapXs}>
            <AppText style={styles.when}>{timeText(index.exportedAt)}</AppText>
            <AppText muted translate={false} numberOfLines={1}>
              {[index.businessName, name].filter(Boolean).join(' · ')}
            </AppText>
            <KitStatusChip tone="success" label="Checked again before anything is changed" />
          </View>
          <RecordCounts counts={countsOf(index)} />
          {(index.tables.sync_cursors ?? []).length > 0 ? (
            <AppText muted>Wages and addresses are in no backup: they come from your online account.</AppText>
          ) : null}
        </View>
      </KitSectionCard>
      {staysNewer ? (
        <KitSectionCard title="This undoes no mistake">
          <View style={atoms.gapMd}>
            <AppText>
              Your online account keeps what was changed since this backup, and brings it back. To take back a
              wrong price list, bring in the list of before under Data Setup & Import.
            </AppText>
            <AppText style={atoms.semibold}>Changed since then, and stays so</AppText>
            <RecordCounts counts={staysNewer} none="Nothing on this device." />
          </View>
        </KitSectionCard>
      ) : null}
      <KitSectionCard title="What should be restored?">
        <View style={atoms.gapMd}>
          <View role="radiogroup" aria-label={say('Branch scope')} style={atoms.gapSm}>
            <Choice title="All branches" isChosen={!isOneBranch} onPress={() => setOneBranch(false)} />
            <Choice
              title="Current branch only"
              isChosen={isOneBranch}
              disabled={!ownBranch}
              onPress={() => setOneBranch(true)}
            />
          </View>
          <AppText style={atoms.semibold}>This device</AppText>
          <View role="radiogroup" aria-label={say('This device')} style={atoms.gapSm}>
            {MODES.map(([mode, title, text]) => (
              <Choice
                key={mode}
                title={title}
                text={text}
                isChosen={mode === deviceMode}
                onPress={() => setDeviceMode(mode)}
              />
            ))}
          </View>
        </View>
      </KitSectionCard>
      <View style={atoms.rowMd}>
        <KitButton tone="secondary" label="Cancel" onPress={onCancel} style={atoms.grow} />
        <KitButton label="Restore This Backup" onPress={() => void ask()} style={styles.main} />
      </View>
    </>
  );
}

interface ChoiceProps {
  title: string;
  text?: string;
  isChosen: boolean;
  disabled?: boolean;
  onPress: () => void;
}

const Choice = ({ title, text, isChosen, disabled = false, onPress }: ChoiceProps) => (
  <Tappable
    role="radio"
    aria-checked={isChosen}
    disabled={disabled}
    onPress={onPress}
    style={[styles.choice, isChosen && atoms.chosen, disabled && styles.disabled]}
  >
    <AppText style={atoms.semibold}>{title}</AppText>
    {text ? (
      <AppText muted variant="caption">
        {text}
      </AppText>
    ) : null}
  </Tappable>
);

const styles = StyleSheet.create({
  when: { fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold, color: colors.text },
  choice: {
    minHeight: 48,
    justifyContent: 'center',
    gap: 2,
    paddingVertical: spacing.sm,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
  },
  disabled: { opacity: 0.5 },
  main: { flex: 2 },
});
