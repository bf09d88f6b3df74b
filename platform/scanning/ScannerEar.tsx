import { useEffect, useRef } from 'react';
import { StyleSheet, TextInput } from 'react-native';
import { isScannerHeard } from './scannerKeys';
import { useScansInField } from './useScansInField';

/** The field that hears the scanner in each open layer, from the lowest layer up. */
const ears: TextInput[] = [];

/** Gives the focus back to the scanner after somebody has left a field: the next keys are a scanner's. */
export function restOnScanner(): void {
  setTimeout(() => {
    if (!TextInput.State.currentlyFocusedInput()) ears.at(-1)?.focus();
  });
}

/** Has the focus of a layer while no field in it does, so that what is scanned meanwhile gets somewhere. Nobody sees it. */
export function ScannerEar() {
  const field = useRef<TextInput>(null);
  const hears = isScannerHeard();
  const heard = useScansInField({ onSubmitEditing: () => undefined });
  useEffect(() => {
    const ear = field.current;
    if (!hears || !ear) return undefined;
    ears.push(ear);
    return () => {
      ears.splice(ears.indexOf(ear), 1);
    };
  }, [hears]);
  return hears ? (
    <TextInput
      {...heard}
      ref={field}
      autoFocus
      showSoftInputOnFocus={false}
      caretHidden
      submitBehavior="submit"
      onSubmitEditing={(event) => {
        heard.onSubmitEditing?.(event);
        field.current?.clear();
      }}
      testID="scanner-ear"
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={styles.ear}
    />
  ) : null;
}

const styles = StyleSheet.create({ ear: { position: 'absolute', width: 1, height: 1, opacity: 0 } });
