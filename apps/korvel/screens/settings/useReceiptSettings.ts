import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { loadProfile } from '@/apps/korvel/services/printing/printContext';
import { getPrinterSettings } from '@/apps/korvel/services/printing/printerSettings';

/** Reads what this branch prints on its receipts, and how: for whatever section shows it. */
export function useReceiptSettings() {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const place = { businessId, branchId };
  const { value } = useLoaded({
    of: place,
    domains: ['settings'],
    async load() {
      const [profile, printer] = await Promise.all([
        loadProfile({ ...place, businessVertical: vertical.id }),
        getPrinterSettings(place),
      ]);
      return { profile, printer };
    },
  });
  return value;
}
