import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { printSlips } from '@/apps/korvel/screens/purchasing/detail/printSlip';
import { usePaperLook } from '@/apps/korvel/screens/purchasing/detail/usePaperLook';
import {
  exportPurchaseOrdersPdf,
  exportPurchaseOrdersXlsx,
} from '@/apps/korvel/services/purchasing/documents/orderExports';
import { readPurchaseOrders } from '@/apps/korvel/services/purchasing/purchaseOrderList';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';

/** Offers what can be done with several orders at once. */
export function BulkActions({ scope, ids }: { scope: BranchScope; ids: readonly string[] }) {
  const look = usePaperLook(scope);
  const { action, act } = useAction<'pdf' | 'xlsx' | 'print'>();
  const run = (name: 'pdf' | 'xlsx' | 'print', failure: string, work: () => Promise<unknown>) => () =>
    act(name, () => work().catch(sayFailure(failure)));
  const read = () => readPurchaseOrders(scope, ids);
  return (
    <>
      <KitButton
        compact
        tone="secondary"
        label="Export PDF"
        busy={action === 'pdf'}
        onPress={run('pdf', 'PDF export failed', async () => exportPurchaseOrdersPdf(await read(), look))}
      />
      <KitButton
        compact
        tone="secondary"
        label="Export XLSX"
        busy={action === 'xlsx'}
        onPress={run('xlsx', 'Excel export failed', async () => exportPurchaseOrdersXlsx(await read(), look))}
      />
      <KitButton
        compact
        tone="secondary"
        label="Thermal print"
        busy={action === 'print'}
        onPress={run('print', 'Print failed', async () => printSlips(await read()))}
      />
    </>
  );
}
