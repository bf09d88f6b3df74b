import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { getPrinterSettings, savePrinterSettings } from '@/apps/korvel/services/printing/printerSettings';
import { AppText } from '@/ui/AppText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

/** Whether each sale of the branch prints its receipt by itself. */
export function CheckoutPrintToggle({ compact = false }: { compact?: boolean }) {
  const { businessId, branchId } = useBusinessWorkspace();
  const [isOn, setIsOn] = useState(true);
  const [error, setError] = useState('');
  const presses = useRef(0);
  const saving = useRef(Promise.resolve());

  useEffect(() => {
    let isLeft = false;
    const pressesBefore = presses.current;
    getPrinterSettings({ businessId, branchId }).then(({ autoPrintOnSale }) => {
      // Whoever pressed meanwhile knows better.
      if (!isLeft && presses.current === pressesBefore) setIsOn(autoPrintOnSale);
    });
    return () => {
      isLeft = true;
    };
  }, [businessId, branchId]);

  function press() {
    const next = !isOn;
    presses.current += 1;
    setIsOn(next);
    setError('');
    // The last press decides what is stored.
    saving.current = saving.current
      .then(() => savePrinterSettings({ autoPrintOnSale: next }, undefined, { businessId, branchId }))
      .then(
        () => undefined,
        () => setError('Could not save printing preference. Please try again.'),
      );
  }

  return (
    <View style={styles.column}>
      <Tappable
        role="switch"
        aria-checked={isOn}
        aria-label="Auto-print 58mm"
        onPress={press}
        style={[styles.row, compact && styles.compact, isOn && styles.on]}
      >
        <AppText style={[styles.label, compact && styles.small]}>Auto-print 58mm</AppText>
        <AppText translate={false} style={[styles.state, compact && styles.small, isOn && styles.stateOn]}>
          {isOn ? 'ON' : 'OFF'}
        </AppText>
      </Tappable>
      {error ? (
        <AppText aria-live="polite" style={styles.error}>
          {error}
        </AppText>
      ) : null}
      {compact ? null : (
        <AppText muted variant="caption">
          Cash payments open the drawer even when printing is off.
        </AppText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: spacing.xs },
  row: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.md,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  compact: { minHeight: 32, paddingHorizontal: spacing.sm },
  on: { borderColor: colors.borderStrong, backgroundColor: colors.accentSoft },
  label: { flexShrink: 1, fontWeight: fontWeight.medium },
  state: { fontWeight: fontWeight.bold, color: colors.textMuted },
  stateOn: { color: colors.brand },
  small: { fontSize: fontSize.caption, lineHeight: 15 },
  error: { color: colors.danger, fontSize: 12, lineHeight: 16 },
});
