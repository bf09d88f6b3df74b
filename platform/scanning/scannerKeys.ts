/** A phone hands keys to the field with the focus alone: `useScansInField` and `ScannerEar` tell what arrives there. */
export const hearsScannersAnywhere = false;

const listeners: Array<(code: string) => void> = [];

/** Answers the way to stop. Whoever listens last hears. */
export function listenToScanner(onScan: (code: string) => void): () => void {
  listeners.push(onScan);
  return () => {
    listeners.splice(listeners.indexOf(onScan), 1);
  };
}

export const isScannerHeard = (): boolean => listeners.length > 0;

export const tellScanned = (code: string): void => listeners.at(-1)?.(code);
