import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { installPromptDismissed } from '@/apps/korvel/services/updates/installSteps';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { X } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, radii } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { BannerStrip } from './BannerStrip';
import { useInstallPrompt } from './useInstallPrompt';

export function InstallBanner() {
  const { canInstall, installResult, triggerInstall } = useInstallPrompt();
  const { vertical } = useBusinessWorkspace();
  const textOf = useKeyedText();
  const { value: wasDismissed = true } = useLoaded({ of: true, load: () => installPromptDismissed.load() });
  const [isDismissed, setDismissed] = useState(false);
  const { action, act } = useAction<'install'>();
  if (!canInstall || wasDismissed || isDismissed || installResult === 'accepted') return null;

  function dismiss() {
    setDismissed(true);
    void installPromptDismissed.save(true).catch(() => undefined);
  }

  return (
    <BannerStrip
      picture={
        <View aria-hidden style={styles.badge}>
          <AppText translate={false} style={styles.sign}>
            ⊕
          </AppText>
        </View>
      }
      title={textOf('install_app').replace('{name}', vertical.name)}
      translate={false}
      detail="Faster access and offline use on this device."
    >
      <KitButton
        compact
        label={action ? '…' : 'Install'}
        accessibilityLabel={fillText('Install {name} as an app', { name: vertical.name })}
        disabled={action !== null}
        onPress={() => act('install', () => triggerInstall().catch(() => undefined))}
      />
      <Tappable aria-label="Dismiss install prompt" hitSlop={6} style={atoms.touch} onPress={dismiss}>
        <X size={18} color={colors.textMuted} />
      </Tappable>
    </BannerStrip>
  );
}

const styles = StyleSheet.create({
  badge: {
    width: 36,
    height: 36,
    borderRadius: radii.sm,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.accentSoft,
  },
  sign: { color: colors.brand, fontSize: 20, lineHeight: 24 },
});
