import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useInstallPrompt } from '@/apps/korvel/components/shell/banners/useInstallPrompt';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { isTillGone } from '@/apps/korvel/services/devices/tillSignIn';
import { getFallbackInstructions } from '@/apps/korvel/services/updates/installSteps';
import { webPage } from '@/platform/page/webPage';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const APP = 'Korvel Owner Monitor';

/** No answer may mean no network, or that the cloud knows this phone no more: only then is there anything to do. */
export function ReconnectNotice({ session, isCutOff }: { session: KorvelSession; isCutOff: boolean }) {
  const { businessId, branchId, userId } = session;
  const { value: isGone } = useLoaded({
    of: isCutOff ? { businessId, branchId, userId } : undefined,
    load: () => isTillGone(session),
  });
  if (!isCutOff || !isGone) return null;
  return (
    <KitSectionCard title="Reconnect this monitoring phone once">
      <AppText role="status">
        Create a new Monitor Phone QR on the owner device, then scan and approve it. The updated connection
        will securely retain every branch and reopen live data from the Home Screen.
      </AppText>
    </KitSectionCard>
  );
}

/** In a browser's tab the page is soon lost among others: from the home screen it opens like an app. */
export function InstallMonitor() {
  const { canInstall, isInstalled, installResult, browserHint, triggerInstall } = useInstallPrompt();
  const [isOpen, setOpen] = useState(false);
  const { action, act } = useAction<'install'>();
  if (!webPage || webPage.isStandalone()) return null;
  if (isInstalled || installResult === 'accepted') {
    return (
      <KitSectionCard title="Owner Monitor is installed">
        <AppText muted>
          Open Korvel Owner Monitor from the Home Screen to return directly to this read-only live dashboard.
        </AppText>
      </KitSectionCard>
    );
  }
  const install = () => act('install', () => triggerInstall().catch(() => setOpen(true)));
  return (
    <KitSectionCard title="Save Owner Monitor to Home Screen">
      {isOpen ? (
        <View style={atoms.gapSm}>
          {getFallbackInstructions(browserHint, APP).map(({ step, detail }, index) => (
            <View key={step} style={styles.step}>
              <AppText translate={false} style={styles.number}>
                {index + 1}
              </AppText>
              <View style={atoms.fill}>
                <AppText>{step}</AppText>
                {detail ? (
                  <AppText muted variant="caption">
                    {detail}
                  </AppText>
                ) : null}
              </View>
            </View>
          ))}
          <KitButton
            compact
            tone="quiet"
            label="Close"
            accessibilityLabel="Close install instructions"
            onPress={() => setOpen(false)}
          />
        </View>
      ) : (
        <KitButton
          tone="secondary"
          label={canInstall ? 'Install' : 'Show how'}
          busy={action === 'install'}
          onPress={canInstall ? install : () => setOpen(true)}
        />
      )}
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  step: { flexDirection: 'row', gap: spacing.md },
  number: { width: 18, color: colors.brandDark, fontWeight: fontWeight.bold, textAlign: 'right' },
});
