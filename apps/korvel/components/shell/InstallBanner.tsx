/*
 * Offers to install the app in a strip, for as long as the install prompt is available and nobody
 * has accepted or dismissed it. `useInstallPrompt` supplies the state and the trigger, and the
 * workspace supplies the name shown. A dismissal is kept twice: in the module for banners mounted
 * later, and in component state for this one.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';
import { useInstallPrompt } from './useInstallPrompt';

/** Every screen draws its own banner; one answer counts for all of them until the page is opened again. */
let wasDismissed = false;

export function InstallBanner() {
  const { canInstall, installResult, triggerInstall } = useInstallPrompt();
  const { vertical } = useBusinessWorkspace();
  const textOf = useKeyedText();
  // The module's value is read only when a banner mounts, so one mounted after a dismissal starts
  // out hidden.
  const [isDismissed, setDismissed] = useState(wasDismissed);
  const [isBusy, setBusy] = useState(false);
  // Has to stay below all the hooks, as React needs the same hooks to run on each render. Any
  // result other than 'accepted' leaves the banner standing.
  if (!canInstall || isDismissed || installResult === 'accepted') return null;

  async function install() {
    setBusy(true);
    // A failed prompt is swallowed, so the next line still runs and the button doesn't stay
    // disabled.
    await triggerInstall().catch(() => undefined);
    setBusy(false);
  }

  function dismiss() {
    wasDismissed = true;
    // Setting the module variable draws nothing by itself; this state change is what makes the
    // strip go away.
    setDismissed(true);
  }

  return (
    <View style={styles.strip}>
      <View aria-hidden style={styles.badge}>
        <AppText translate={false} style={styles.sign}>
          ⊕
        </AppText>
      </View>
      <View style={styles.words}>
        <AppText translate={false} numberOfLines={1} style={styles.title}>
          {textOf('install_app').replace('{name}', vertical.name)}
        </AppText>
        <AppText muted style={styles.detail}>
          Faster access and offline use on this device.
        </AppText>
      </View>
      <KitButton
        compact
        label={isBusy ? '…' : 'Install'}
        accessibilityLabel={`Install ${vertical.name} as an app`}
        disabled={isBusy}
        onPress={install}
      />
      <Tappable aria-label="Dismiss install prompt" hitSlop={6} style={styles.dismiss} onPress={dismiss}>
        <AppText muted translate={false}>
          ✕
        </AppText>
      </Tappable>
    </View>
  );
}

/**
 * `minWidth: 0` lets the words shrink below their natural width, so a long name is cut to its one
 * line and doesn't push the buttons out of the strip.
 */
const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.sm,
    backgroundColor: colors.surface,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  badge: {
    width: 36,
    height: 36,
    borderRadius: radii.sm,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.accentSoft,
  },
  sign: { color: colors.brand, fontSize: 20, lineHeight: 24 },
  words: { flex: 1, minWidth: 0 },
  title: { fontSize: fontSize.bodyLarge, fontWeight: fontWeight.bold },
  detail: { fontSize: 12, lineHeight: 16 },
  dismiss: { width: 32, height: 40, alignItems: 'center', justifyContent: 'center' },
});
