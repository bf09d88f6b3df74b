import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import {
  type InAppApkUpdateProgress,
  installApkUpdateInApp,
} from '@/apps/korvel/services/updates/apkInstall';
import { type ApkUpdateManifest, isManifestNewer } from '@/apps/korvel/services/updates/apkManifest';
import { installsPackages } from '@/platform/androidActivity';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { useKeyedText, useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';
import { useApkUpdateStatus, useInAppApkUpdateProgress } from './useApkUpdate';

/** Above a screen while a newer build of the Android app waits. */
export function UpdateBanner() {
  return installsPackages ? <WaitingUpdate /> : null;
}

function WaitingUpdate() {
  const check = useApkUpdateStatus();
  const { vertical } = useBusinessWorkspace();
  const manifest = check?.status === 'update_available' ? check.manifest : null;
  if (!manifest || !isManifestNewer(manifest)) return null;
  return vertical.id === 'hardware' ? (
    <UpdateByHand manifest={manifest} />
  ) : (
    <AutomaticUpdate name={vertical.name} version={manifest.latestVersion} />
  );
}

const texts: Record<InAppApkUpdateProgress['phase'], string> = {
  idle: 'update_will_install',
  downloading: 'update_downloading',
  verifying: 'update_verifying',
  opening_installer: 'update_installing',
  error: 'update_needs_attention',
};

function AutomaticUpdate({ name, version }: { name: string; version: string }) {
  const { phase, progress } = useInAppApkUpdateProgress();
  const textOf = useKeyedText();
  const text = textOf(texts[phase])
    .replace('{name}', name)
    .replace('{version}', version)
    .replace('{percent}', String(Math.round(progress * 100)));
  return (
    <Tappable
      aria-label="App update available — tap to view"
      style={styles.strip}
      onPress={() => router.push('/korvel/settings?tab=Updates')}
    >
      <View style={styles.dot} />
      <AppText translate={false} numberOfLines={2} style={styles.text}>
        {text}
      </AppText>
      <AppText translate={false} aria-hidden style={styles.chevron}>
        ›
      </AppText>
    </Tappable>
  );
}

const edition = 'Dastro';

function UpdateByHand({ manifest }: { manifest: ApkUpdateManifest }) {
  const { phase, message } = useInAppApkUpdateProgress();
  const textOf = useKeyedText();
  const translate = useVisibleText();
  const [isStarted, setStarted] = useState(false);
  const isBusy = isStarted || phase === 'downloading' || phase === 'verifying';
  const hasFailed = phase === 'error';

  async function install() {
    setStarted(true);
    await installApkUpdateInApp(manifest);
    setStarted(false);
  }

  const ready = textOf('update_ready')
    .replace('{name}', edition)
    .replace('{version}', manifest.latestVersion);
  const failed = textOf('update_needs_retry').replace('{message}', () => translate(message));
  const label = hasFailed ? 'Retry update' : 'Accept & install';
  return (
    <View style={styles.strip}>
      <View style={styles.dot} />
      <AppText translate={false} numberOfLines={2} aria-live="polite" style={styles.text}>
        {hasFailed ? failed : isBusy ? translate(message) : ready}
      </AppText>
      <KitButton
        compact
        label={isBusy ? 'Updating…' : label}
        accessibilityLabel={`Accept and install ${edition} update`}
        disabled={isBusy}
        onPress={install}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    minHeight: 44,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.xs,
    backgroundColor: colors.accentSoft,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderStrong,
  },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: '#16A34A' },
  text: { flex: 1, fontSize: fontSize.body, fontWeight: fontWeight.medium },
  chevron: { color: colors.brand, fontSize: 20 },
});
