import X from 'lucide-react-native/icons/x';
import { lazy, Suspense, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { openDeviceSettings } from '@/platform/page/links';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { ModalLayer } from '@/ui/ModalLayer';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const CodeCamera = lazy(() => import('@/platform/scanning/CodeCamera'));

export interface CodeScannerModalProps {
  /** Told once; the caller takes the scanner away. */
  onCode: (code: string) => void;
  onClose: () => void;
  title?: string;
  /** Says what happens with the code. */
  subtitle?: string;
  hint?: string;
}

/** Reads a barcode or QR code with the device's camera. Where `readsCodes()` says no, offer no way here. */
export function CodeScannerModal({
  onCode,
  onClose,
  title = 'Scan a code',
  subtitle,
  hint = 'Hold the code inside the frame.',
}: CodeScannerModalProps) {
  const isRead = useRef(false);
  const [hasFailed, setHasFailed] = useState(false);

  function take(code: string) {
    if (isRead.current || !code.trim()) return;
    isRead.current = true;
    onCode(code.trim());
  }

  return (
    <ModalLayer visible onClose={onClose} name={title} closeName="Close scanner" style={styles.card}>
      <View style={styles.head}>
        <AppText role="heading" style={styles.title}>
          {title}
        </AppText>
        <Tappable aria-label="Close" onPress={onClose} hitSlop={10} style={styles.close}>
          <X size={20} color={colors.textMuted} />
        </Tappable>
      </View>
      {subtitle ? <AppText muted>{subtitle}</AppText> : null}
      <View style={styles.picture}>
        {hasFailed ? (
          <KitEmptyState title="The camera could not open." subtitle="Type the code, or use a scanner." />
        ) : (
          <Suspense>
            <CodeCamera
              onCode={take}
              onFailure={() => setHasFailed(true)}
              refused={(ask) => (
                <KitEmptyState
                  title="Camera permission needed"
                  // A browser that was told to block it refuses at each press, and does not say so.
                  subtitle="Allow the camera for this app in the device's settings."
                  action={
                    ask
                      ? { label: 'Allow camera and scan', onPress: ask }
                      : openDeviceSettings && { label: 'Open device settings', onPress: openDeviceSettings }
                  }
                />
              )}
            >
              <View pointerEvents="none" style={styles.frame} />
            </CodeCamera>
          </Suspense>
        )}
      </View>
      <AppText muted variant="caption" style={atoms.centered}>
        {hint}
      </AppText>
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  card: {
    width: '100%',
    maxWidth: 430,
    gap: spacing.md,
    padding: spacing.lg,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
  },
  head: { flexDirection: 'row', alignItems: 'center' },
  title: { flex: 1, fontSize: 17, fontWeight: fontWeight.bold },
  close: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center' },
  picture: {
    height: 280,
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: radii.lg,
    backgroundColor: colors.surfaceSubtle,
  },
  frame: {
    alignSelf: 'center',
    width: '80%',
    height: 130,
    borderRadius: radii.md,
    borderWidth: 3,
    borderColor: '#FFFFFF',
  },
});
