import { useEffect, useEffectEvent } from 'react';
import { listenToScanner } from '@/platform/scanning/scannerKeys';

/** Whoever adds the goods in their hand scans them first, with the cursor in the name: the code is their barcode. */
export function useScannedBarcode(isNew: boolean, change: (scanned: { barcode: string }) => void): void {
  const hear = useEffectEvent((barcode: string) => change({ barcode }));
  useEffect(() => (isNew ? listenToScanner((code) => hear(code)) : undefined), [isNew]);
}
