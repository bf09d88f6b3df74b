import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { expiryText } from '@/apps/korvel/screens/inventory/stockWords';
import { CloseAlert, TillAlert } from '@/apps/korvel/screens/pos/TillAlert';
import { type ExpiredLine, expiredInCart } from '@/apps/korvel/services/pos/cart/expiredInCart';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';

interface ExpiredGoodsProps {
  cart: PosCart;
  scope: BranchScope;
  /** The lines that somebody sells all the same. */
  told: readonly string[];
  onTold: (lineKeys: readonly string[]) => void;
}

/** What was found in the cart as it is: a sheet that opens shows it at once, and moves no key under the cashier's finger. */
let last: { lines: readonly CartLine[]; found: ExpiredLine[] } | undefined;

/** Tells whoever is about to sell expired goods, once. It is their customer, and their shelf that may be right. */
export function ExpiredGoods({ cart, scope, told, onTold }: ExpiredGoodsProps) {
  const { cart: lines } = usePosLocalState(cart);
  const { value: expired = [] } = useLoaded({
    of: lines.length > 0 ? scope : undefined,
    by: lines.map((line) => [posCartLineKey(line), line.batchId, line.qty, line.baseUnitQuantity]),
    domains: ['inventory'],
    known: () => (last?.lines === lines ? last.found : undefined),
    async load() {
      const found = await expiredInCart(scope, lines);
      last = { lines, found };
      return found;
    },
  });
  const keys = lines.map(posCartLineKey);
  const found = expired.find(({ line }) => {
    const key = posCartLineKey(line);
    return keys.includes(key) && !told.includes(key);
  });
  if (!found) return null;
  const { line, expiryDate, quantity, isWhole, good, hasOther } = found;
  const key = posCartLineKey(line);
  const unit = line.baseUnit || line.unit;
  return (
    <TillAlert
      title={fillText('Expired {date}', { date: expiryText(expiryDate) })}
      acts={
        <>
          <KitButton
            compact
            tone="secondary"
            label={hasOther ? 'Give another' : 'Remove'}
            onPress={() => (hasOther ? cart.setCartItemBatch(key) : cart.updateQty(key, good))}
          />
          <CloseAlert name="Sell it anyway" onPress={() => onTold([...told, key])} />
        </>
      }
    >
      <AppText translate={false}>
        {isWhole ? line.name : `${writeQuantity(quantity)} ${countedUnit(quantity, unit)} · ${line.name}`}
      </AppText>
    </TillAlert>
  );
}
