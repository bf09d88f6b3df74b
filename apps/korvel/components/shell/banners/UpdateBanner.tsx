import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import {
  type InAppApkUpdateProgress,
  installApkUpdateInApp,
} from '@/apps/korvel/services/updates/apkInstall';
import { type ApkUpdateManifest, isManifestNewer } from '@/apps/korvel/services/updates/apkManifest';
import { installsPackages } from '@/platform/app/androidActivity';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { useKeyedText, useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { useApkUpdateStatus, useInAppApkUpdateProgress } from './useApkUpdate';

export interface UpdateBannerProps {
  /** False for those whom the settings, where the details are, would turn away. */
  hasDetails?: boolean;
}

/** Above a screen while a newer build of the Android app waits. */
export function UpdateBanner({ hasDetails = true }: UpdateBannerProps) {
  return installsPackages ? <WaitingUpdate hasDetails={hasDetails} /> : null;
}

function WaitingUpdate({ hasDetails }: Required<UpdateBannerProps>) {
  const check = useApkUpdateStatus();
  const { vertical } = useBusinessWorkspace();
  const manifest = check?.status === 'update_available' ? check.manifest : null;
  if (!manifest || !isManifestNewer(manifest)) return null;
  return vertical.updatesByHand ? (
    <UpdateByHand name={vertical.name} manifest={manifest} />
  ) : (
    <AutomaticUpdate name={vertical.name} version={manifest.latestVersion} hasDetails={hasDetails} />
  );
}

const texts: Record<InAppApkUpdateProgress['phase'], string> = {
  idle: 'update_will_install',
  downloading: 'update_downloading',
  verifying: 'update_verifying',
  opening_installer: 'update_installing',
  error: 'update_needs_attention',
};

interface AutomaticUpdateProps extends Required<UpdateBannerProps> {
  name: string;
  version: string;
}

function AutomaticUpdate({ name, version, hasDetails }: AutomaticUpdateProps) {
  const { phase, progress } = useInAppApkUpdateProgress();
  const textOf = useKeyedText();
  const text = textOf(texts[phase])
    .replace('{name}', name)
    .replace('{version}', version)
    .replace('{percent}', String(Math.round(progress * 100)));
  // "Update needs attention · Tap for details" ends before the dot where there are none.
  const isInvitation = phase === 'error' && !hasDetails;
  const line = (
    <>
      <View style={styles.dot} />
      <AppText translate={false} numberOfLines={2} style={styles.text}>
        {isInvitation ? text.split(' · ', 1) : text}
      </AppText>
    </>
  );
  if (!hasDetails) return <View style={styles.strip}>{line}</View>;
  return (
    <Tappable
      aria-label="App update available — tap to view"
      style={styles.strip}
      onPress={() => router.push('/korvel/settings?tab=Updates')}
    >
      {line}
      <AppText translate={false} aria-hidden style={styles.chevron}>
        ›
      </AppText>
    </Tappable>
  );
}

function UpdateByHand({ name, manifest }: { name: string; manifest: ApkUpdateManifest }) {
  const { phase, message } = useInAppApkUpdateProgress();
  const textOf = useKeyedText();
  const translate = useVisibleText();
  const { action, act } = useAction<'install'>();
  const isBusy = action !== null || phase === 'downloading' || phase === 'verifying';
  const hasFailed = phase === 'error';

  const ready = textOf('update_ready').replace('{name}', name).replace('{version}', manifest.latestVersion);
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
        accessibilityLabel={fillText('Accept and install {name} update', { name })}
        disabled={isBusy}
        onPress={() => act('install', () => installApkUpdateInApp(manifest))}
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
