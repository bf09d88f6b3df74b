import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { expiryText } from '@/apps/korvel/screens/inventory/stockWords';
import type { useBatchChoice } from '@/apps/korvel/screens/pos/shelf/useBatchChoice';
import { TillAlert } from '@/apps/korvel/screens/pos/TillAlert';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { recalledLines } from '@/apps/korvel/services/pos/cart/recalledLines';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';

interface RecalledBatchesProps {
  cart: PosCart;
  scope: BranchScope;
  batches: Pick<ReturnType<typeof useBatchChoice>, 'held' | 'release'>;
}

/** Warns of recalled goods before a customer leaves with them. */
export function RecalledBatches({ cart, scope, batches }: RecalledBatchesProps) {
  const lines = usePosLocalState(cart)
    .cart.map(batches.held)
    .filter(({ batchId }) => batchId);
  const { value: recalled = [] } = useLoaded({
    of: lines.length > 0 ? scope : undefined,
    by: lines.map((line) => [posCartLineKey(line), line.batchId]),
    domains: ['inventory'],
    load: () => recalledLines(scope, lines),
  });
  const line = recalled.find(({ batchId }) => lines.some((one) => one.batchId === batchId));
  if (!line) return null;
  const keyInCart = posCartLineKey(line);
  const { name, expiryDate } = line;
  return (
    <TillAlert
      title="Taken out of stock"
      acts={
        <KitButton
          compact
          tone="secondary"
          label="Give another"
          onPress={() => {
            batches.release(line);
            cart.setCartItemBatch(keyInCart);
          }}
        />
      }
    >
      <AppText>
        {expiryDate
          ? fillText('{name} that expires {date} is not for sale any more.', {
              name,
              date: expiryText(expiryDate),
            })
          : fillText('This batch of {name} is not for sale any more.', { name })}
      </AppText>
    </TillAlert>
  );
}
