import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { InstallCard } from '@/apps/korvel/components/shell/banners/InstallCard';
import {
  useApkUpdateStatus,
  useInAppApkUpdateProgress,
} from '@/apps/korvel/components/shell/banners/useApkUpdate';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import {
  installApkUpdateInApp,
  resetInAppApkUpdateProgress,
} from '@/apps/korvel/services/updates/apkInstall';
import {
  type ApkUpdateManifest,
  CURRENT_BUILD_NUMBER,
  CURRENT_VERSION,
} from '@/apps/korvel/services/updates/apkManifest';
import { type ApkUpdateCheck, checkForApkUpdate } from '@/apps/korvel/services/updates/apkUpdateService';
import { BUILD_TYPE, CHANGELOG } from '@/apps/korvel/services/updates/changelog';
import { installsPackages } from '@/platform/app/androidActivity';
import { notify } from '@/platform/device/dialogs';
import { dayText } from '@/platform/values/businessDate';
import { fillText, joined } from '@/platform/values/filledText';
import { wholeTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { ReminderPreferencesCard } from './ReminderPreferencesCard';
import { SettingsPage } from './SettingsPage';

const NOTES_SHOWN = 4;

const STATUS_TEXTS: Partial<Record<ApkUpdateCheck['status'], { text: string; color: string }>> = {
  up_to_date: { text: 'You’re up to date.', color: colors.brand },
  offline: { text: 'Cannot check updates while offline.', color: colors.danger },
  not_configured: { text: 'Update channel is not configured yet.', color: colors.textMuted },
  error: { text: 'Couldn’t check for updates. Please try again.', color: colors.danger },
};

export function UpdatesTab() {
  const { vertical } = useBusinessWorkspace();
  return (
    <SettingsPage>
      <KitSectionCard title="App Version">
        <View style={atoms.lineMd}>
          <View style={atoms.words}>
            <AppText translate={false} style={atoms.semibold}>{`Korvel v${CURRENT_VERSION}`}</AppText>
            <AppText muted translate={false} variant="caption">
              {`${BUILD_TYPE} · #${CURRENT_BUILD_NUMBER}`}
            </AppText>
          </View>
          <KitStatusChip tone="success" label="Installed" />
        </View>
      </KitSectionCard>
      {installsPackages ? (
        <ApkUpdateSection />
      ) : (
        <KitSectionCard title="App Updates">
          <AppText muted>
            Updates are delivered automatically through the browser. Backing up before each update ensures
            your data is safe even if a restore is needed.
          </AppText>
        </KitSectionCard>
      )}
      <InstallCard
        title={fillText('Install {name} as an app', { name: vertical.name })}
        appName={vertical.name}
        why="Faster access and offline use on this device."
      />
      <ReminderPreferencesCard />
      <KitSectionCard title="What's New">
        <View style={atoms.gapMd}>
          {CHANGELOG.map(({ version, date, changes }) => (
            <View key={version} style={atoms.gapXs}>
              <AppText style={atoms.semibold}>{`v${version} · ${date}`}</AppText>
              {changes.map((change) => (
                <Note key={change} text={change} />
              ))}
            </View>
          ))}
        </View>
      </KitSectionCard>
    </SettingsPage>
  );
}

const Note = ({ text }: { text: string }) => (
  <View style={atoms.row}>
    <AppText aria-hidden muted>
      ·
    </AppText>
    <AppText muted style={atoms.fill}>
      {text}
    </AppText>
  </View>
);

function ApkUpdateSection() {
  const check = useApkUpdateStatus();
  const { action, act } = useAction<'check'>();
  const manifest = check?.status === 'update_available' ? check.manifest : undefined;
  const said = check && action === null ? STATUS_TEXTS[check.status] : undefined;
  return (
    <KitSectionCard title="App Updates">
      <View style={atoms.gapMd}>
        <View style={atoms.lineMd}>
          <AppText muted style={atoms.fill}>
            {check
              ? fillText('Last checked: {time}', { time: wholeTimeText(check.checkedAt) })
              : 'Last checked: Never'}
          </AppText>
          {manifest ? <KitStatusChip tone="info" label="Update Ready" /> : null}
        </View>
        <KitButton
          compact
          tone={manifest ? 'secondary' : 'primary'}
          label={action ? 'Checking…' : 'Manual Update Check'}
          busy={action !== null}
          onPress={() => act('check', () => checkForApkUpdate({ force: true }))}
        />
        {said ? (
          <AppText aria-live="polite" style={{ color: said.color }}>
            {said.text}
          </AppText>
        ) : null}
        {manifest ? <ReadyUpdate manifest={manifest} /> : null}
      </View>
    </KitSectionCard>
  );
}

function ReadyUpdate({ manifest }: { manifest: ApkUpdateManifest }) {
  const { latestVersion, fileSize, required, publishedAt, releaseNotes = [] } = manifest;
  const say = useVisibleText();
  const { phase, progress, message } = useInAppApkUpdateProgress();
  const [showsAll, setShowsAll] = useState(false);
  const isBusy = ['downloading', 'verifying', 'opening_installer'].includes(phase);
  const hasFailed = phase === 'error';
  const percent = Math.round(progress * 100);

  async function install() {
    resetInAppApkUpdateProgress();
    if (await installApkUpdateInApp(manifest)) return;
    await notify(
      'Update not installed',
      'Korvel could not prepare the update. Check the message below, then retry.',
    );
  }

  return (
    <>
      <View style={styles.box}>
        <AppText translate={false} style={atoms.semibold}>
          {[`v${latestVersion}`, fileSize].filter(Boolean).join(' · ')}
        </AppText>
        {required ? <KitStatusChip tone="warning" label="Required" /> : null}
        {Number.isNaN(Date.parse(publishedAt ?? '')) ? null : (
          <AppText muted variant="caption">
            {fillText('Published {date}', { date: dayText(publishedAt) })}
          </AppText>
        )}
        {releaseNotes.slice(0, showsAll ? undefined : NOTES_SHOWN).map((note) => (
          <Note key={note} text={note} />
        ))}
        {releaseNotes.length > NOTES_SHOWN ? (
          <KitButton
            compact
            tone="quiet"
            label={
              showsAll
                ? 'See Less'
                : fillText('See More ({count})', { count: releaseNotes.length - NOTES_SHOWN })
            }
            onPress={() => setShowsAll(!showsAll)}
            style={styles.start}
          />
        ) : null}
      </View>
      <KitButton
        label={
          isBusy ? 'Preparing Update…' : hasFailed ? 'Retry Automatic Update' : 'Install Update Manually'
        }
        busy={isBusy}
        onPress={() => void install()}
      />
      {phase === 'idle' ? null : (
        <View style={atoms.gapXs}>
          <View style={styles.track}>
            <View
              style={[
                styles.done,
                { width: `${hasFailed ? percent : Math.max(3, percent)}%` },
                hasFailed && styles.failed,
              ]}
            />
          </View>
          <AppText
            translate={false}
            variant="caption"
            aria-live="polite"
            style={hasFailed ? atoms.danger : atoms.muted}
          >
            {joined(phase === 'downloading' && `${percent}%`, say(message))}
          </AppText>
        </View>
      )}
      <AppText muted variant="caption">
        The update downloads and verifies inside Korvel. Android only asks for the required final Update
        confirmation; your account and offline data stay in place.
      </AppText>
    </>
  );
}

const styles = StyleSheet.create({
  box: { gap: spacing.xs, padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.accentSofter },
  start: { alignSelf: 'flex-start' },
  track: { height: 8, borderRadius: radii.pill, backgroundColor: colors.accentSoft, overflow: 'hidden' },
  done: { height: 8, borderRadius: radii.pill, backgroundColor: colors.brand },
  failed: { backgroundColor: colors.danger },
});
