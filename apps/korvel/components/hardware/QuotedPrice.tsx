import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { NumberField } from '@/apps/korvel/components/pos/checkout/NumberField';
import { PaymentSelectorShell } from '@/apps/korvel/components/pos/checkout/PaymentSelectorShell';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useOwnerPinGate } from '@/apps/korvel/components/settings/useOwnerPinGate';
import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { saleUnitsOf } from '@/apps/korvel/services/pos/cart/linePricing';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { countedUnit } from '@/platform/values/countedUnit';
import { plainPrice, readAmount, roundPrice } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { RoofingLineEditor } from './RoofingLineEditor';

interface QuotedPriceProps {
  line: CartLine;
  cart: PosCart;
  branch: BranchScope;
}

/** Sets in which unit a customer buys goods, and for how much. Goods that are cut have more to say. */
export function QuotedPrice({ line, cart, branch }: QuotedPriceProps) {
  const key = posCartLineKey(line);
  const mayEdit = useCan('products.edit');
  const gate = useOwnerPinGate(branch);
  const [isAllowed, setAllowed] = useState(false);
  const [isCutting, setCutting] = useState(false);
  const canPrice = mayEdit || isAllowed;
  const ask = () => gate.requireOwnerPin('discounts', { detail: line.name });
  const units = saleUnitsOf(line);
  if (line.roofing) {
    return (
      <>
        <KitButton compact tone="secondary" label="Price and cutting" onPress={() => setCutting(true)} />
        {isCutting ? (
          <RoofingLineEditor
            item={line}
            canPrice={canPrice}
            onAskPrice={ask}
            onSave={(roofing, pieces) => cart.setRoofingPricing(key, roofing, pieces)}
            onClose={() => setCutting(false)}
          />
        ) : null}
        {gate.pinPromptElement}
      </>
    );
  }
  return (
    <View style={atoms.gapXs}>
      {units.length > 1 ? (
        <PaymentSelectorShell
          methods={units.map(({ label, baseUnitQuantity }) => ({
            id: label,
            label:
              baseUnitQuantity > 1
                ? `${label} · ${baseUnitQuantity} ${countedUnit(baseUnitQuantity, line.baseUnit ?? '')}`
                : label,
          }))}
          selected={line.unit}
          onSelect={(id) => {
            const unit = units.find(({ label }) => label === id);
            if (unit) cart.selectSaleUnit(key, unit.label, unit.baseUnitQuantity);
          }}
        />
      ) : null}
      {canPrice ? (
        <View style={styles.price}>
          <NumberField
            label="Unit price"
            placeholder={plainPrice(line.price)}
            value={line.agreedPrice ?? line.price}
            read={readAmount}
            onChange={(price) => cart.setCartItemPrice(key, price > 0 ? roundPrice(price) : undefined)}
          />
        </View>
      ) : (
        <KitButton
          compact
          tone="secondary"
          label="Change price"
          onPress={async () => setAllowed(await ask())}
          style={styles.ask}
        />
      )}
      {gate.pinPromptElement}
    </View>
  );
}

const styles = StyleSheet.create({ price: { maxWidth: 200 }, ask: { alignSelf: 'flex-start' } });
