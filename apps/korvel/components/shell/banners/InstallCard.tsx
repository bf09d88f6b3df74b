import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { getFallbackInstructions } from '@/apps/korvel/services/updates/installSteps';
import { webPage } from '@/platform/page/webPage';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors, fontWeight } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { useInstallPrompt } from './useInstallPrompt';

export interface InstallCardProps {
  title: string;
  appName: string;
  why?: string;
  /** Stands in the card's place once the page is on the home screen. */
  installed?: ReactNode;
}

/** Installs the page where the browser offers it, and else says how it is done by hand. */
export function InstallCard({ title, appName, why, installed = null }: InstallCardProps) {
  const { canInstall, isInstalled, installResult, browserHint, triggerInstall } = useInstallPrompt();
  const [isOpen, setOpen] = useState(false);
  const { action, act } = useAction<'install'>();
  if (!webPage || webPage.isStandalone()) return null;
  if (isInstalled || installResult === 'accepted') return installed;

  const install = () => act('install', () => triggerInstall().catch(() => setOpen(true)));
  return (
    <KitSectionCard title={title}>
      <View style={atoms.gapMd}>
        {why ? <AppText muted>{why}</AppText> : null}
        {isOpen ? (
          <View style={atoms.gapSm}>
            {getFallbackInstructions(browserHint, appName).map(({ step, detail }, index) => (
              <View key={step} style={atoms.rowMd}>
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
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  number: { width: 18, color: colors.brandDark, fontWeight: fontWeight.bold, textAlign: 'right' },
});
