import { PaymentSelectorShell } from '@/apps/korvel/components/pos/checkout/PaymentSelectorShell';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { isExpired } from '@/apps/korvel/offline/inventory/inventoryExpiry';
import { inOrderOfSale, levelsOf } from '@/apps/korvel/offline/inventory/stockLedger';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { expiryText } from '@/apps/korvel/screens/inventory/stockWords';
import { PanelSection } from '@/apps/korvel/screens/pos/PanelSection';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { useVisibleText } from '@/ui/language/useVisibleText';

interface BatchFieldProps {
  scope: BranchScope;
  line: CartLine;
  onChoose: (batchId?: string, expiryDate?: string) => void;
}

const SOONEST = 'soonest';

/**
 * Chooses the batch of a line. Of what is good, the first to expire is sold first, unless the customer is handed another batch.
 */
export function BatchField({ scope, line, onChoose }: BatchFieldProps) {
  const say = useVisibleText();
  const { productId, variantId } = line;
  const { value: lots = [] } = useLoaded({
    of: [scope, productId, variantId],
    domains: ['inventory'],
    async load() {
      const [level] = await levelsOf(scope, [{ productId, variantId }]);
      return level ? inOrderOfSale(level).filter(({ lotId }) => lotId) : [];
    },
  });
  if (lots.length < 2) return null;
  const choices = lots.map(({ lotId: id = '', expiryDate, quantity }) => ({
    id,
    label: [
      ...(isExpired(expiryDate) ? [say('Expired')] : []),
      expiryText(expiryDate) || say('No expiry date'),
      writeQuantity(quantity),
    ].join(' · '),
  }));
  return (
    <PanelSection title="Expiry batch">
      <PaymentSelectorShell
        methods={[{ id: SOONEST, label: 'Use nearest expiry' }, ...choices]}
        selected={line.batchId ?? SOONEST}
        onSelect={(id) => {
          const lot = lots.find(({ lotId }) => lotId === id);
          onChoose(lot?.lotId, lot?.expiryDate);
        }}
      />
    </PanelSection>
  );
}
