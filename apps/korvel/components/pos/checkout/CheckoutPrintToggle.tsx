/*
 * Shows and stores a branch's switch for printing receipts automatically. The settings are read
 * when the component opens and when the branch changes, and a press changes the switch at once and
 * saves afterwards. Two refs keep these from disturbing each other: one counts presses, so that a
 * late read cannot undo one, and the other chains the saves in the order of the presses.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { getPrinterSettings, savePrinterSettings } from '@/apps/korvel/services/printing/printerSettings';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

/** Whether each sale of the branch prints its receipt by itself. */
export function CheckoutPrintToggle() {
  const { businessId, branchId } = useBusinessWorkspace();
  // Shown as on, with a width of 58mm, until the stored settings have been read.
  const [isOn, setIsOn] = useState(true);
  const [width, setWidth] = useState('58mm');
  const [error, setError] = useState('');
  // A ref and not state: the pending read must see the current count, and counting needs no new
  // render.
  const presses = useRef(0);
  // The tail of the queue of saves; it starts out resolved so that the first press can save
  // straight away.
  const saving = useRef(Promise.resolve());

  useEffect(() => {
    let isLeft = false;
    // Remembered before the read starts. If the count has moved on by the time the answer comes,
    // only the width is taken from it.
    const pressesBefore = presses.current;
    getPrinterSettings({ businessId, branchId }).then(({ autoPrintOnSale, receiptWidth }) => {
      if (!isLeft) setWidth(receiptWidth);
      // Somebody who pressed meanwhile knows better.
      if (!isLeft && presses.current === pressesBefore) setIsOn(autoPrintOnSale);
    });
    // After leaving or changing branch, an answer for the former one is dropped.
    return () => {
      isLeft = true;
    };
  }, [businessId, branchId]);

  // Each save waits for the one before it. With off and then on pressed quickly, the save of "on"
  // starts only after "off" has finished, so "on" is what remains. Both handlers at the end leave
  // the chain resolved, so a failed save shows its message but does not stop the saves of later
  // presses.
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

  const label = `Auto-print ${width}`;
  return (
    <View style={atoms.gapXs}>
      <Tappable
        role="switch"
        aria-checked={isOn}
        aria-label={label}
        onPress={press}
        style={[styles.row, isOn && styles.on]}
      >
        <AppText translate={false} style={styles.label}>
          {label}
        </AppText>
        <AppText translate={false} style={[styles.state, isOn && styles.stateOn]}>
          {isOn ? 'ON' : 'OFF'}
        </AppText>
      </Tappable>
      {error ? (
        <AppText aria-live="polite" style={styles.error}>
          {error}
        </AppText>
      ) : null}
      <AppText muted variant="caption">
        Cash payments open the drawer even when printing is off.
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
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
  on: { borderColor: colors.borderStrong, backgroundColor: colors.accentSoft },
  label: { flexShrink: 1, fontWeight: fontWeight.medium },
  state: { fontWeight: fontWeight.bold, color: colors.textMuted },
  stateOn: { color: colors.brand },
  error: { color: colors.danger, fontSize: 12, lineHeight: 16 },
});
