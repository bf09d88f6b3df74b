import { useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { getPrinterSettings, savePrinterSettings } from '@/apps/korvel/services/printing/printerSettings';
import type { PrinterSettings } from '@/apps/korvel/services/printing/printingStores';

export type SavePrinterSettings = (patch: Partial<PrinterSettings>) => void;

/** Sales print with the branch's settings, tests with the device's: a change is one of both. */
export function usePrinterSettings(place: BranchScope) {
  const { value } = useLoaded({ of: place, load: () => getPrinterSettings(place) });
  const [changes, setChanges] = useState<Partial<PrinterSettings>>({});
  const [error, setError] = useState('');

  const save: SavePrinterSettings = (patch) => {
    setChanges((before) => ({ ...before, ...patch }));
    Promise.all([savePrinterSettings(patch, undefined, place), savePrinterSettings(patch)]).then(
      () => setError(''),
      () => setError('This was not saved.'),
    );
  };

  return { settings: value && { ...value, ...changes }, error, save };
}
