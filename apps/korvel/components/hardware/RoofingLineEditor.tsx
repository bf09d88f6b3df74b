import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { PaymentSelectorShell } from '@/apps/korvel/components/pos/checkout/PaymentSelectorShell';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { RoofingLine } from '@/apps/korvel/offline/hardware/types';
import { calculateRoofingLine, isInMeters } from '@/apps/korvel/offline/pos/roofingLine';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import { stockQuantityOf } from '@/apps/korvel/services/pos/cart/linePricing';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount } from '@/platform/values/money';
import { readMeasure, readQuantity, writeQuantity } from '@/platform/values/typedQuantity';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';

const PRICES = [
  ['sellingPrice', 'Selling price'],
  ['dealerPrice', 'Dealer price'],
  ['discountedPrice', 'Discounted price'],
  ['costPrice', 'Cost per pricing unit (internal)'],
] as const;
const TAKEN_OFF = [
  ['discountPerMeter', 'Discount per meter'],
  ['itemDiscount', 'Item discount'],
  ['internalAddon', 'Internal add-on per piece'],
] as const;
const AMOUNTS = [...PRICES, ...TAKEN_OFF] as const;
const WORDS = [
  ['color', 'Color'],
  ['gauge', 'Gauge / thickness'],
  ['cuttingNotes', 'Cutting instructions'],
  ['supplierNotes', 'Supplier notes'],
  ['installationNotes', 'Installation notes'],
] as const;

const BASES = [
  { id: 'meter', label: 'Pricing: per meter' },
  { id: 'piece', label: 'Pricing: per piece' },
];
const LEVELS: Array<{ id: RoofingLine['priceLevel']; label: string }> = [
  { id: 'selling', label: 'Selling' },
  { id: 'dealer', label: 'Dealer' },
  { id: 'discounted', label: 'Discounted' },
];
const DISCOUNTS: Array<{ id: RoofingLine['itemDiscountKind']; label: string }> = [
  { id: 'fixed', label: '₱ per piece' },
  { id: 'percentage', label: '% percentage' },
];

type Typed = Record<(typeof AMOUNTS)[number][0] | (typeof WORDS)[number][0], string>;
type Values = Typed &
  Pick<RoofingLine, 'pricedPerMeter' | 'priceLevel' | 'itemDiscountKind'> & {
    pieces: string;
    length: string;
  };

const firstOf = (line: CartLine): RoofingLine =>
  line.roofing ?? {
    version: 1,
    lengthMeters: line.metersPerUnit ?? 1,
    pricedPerMeter: isInMeters(line.unit),
    priceLevel: 'selling',
    sellingPrice: line.retailPrice ?? line.price,
    dealerPrice: line.dealerPrice,
    costPrice: line.costPrice,
    discountPerMeter: 0,
    itemDiscount: 0,
    itemDiscountKind: 'fixed',
    internalAddon: 0,
  };

function valuesOf(line: CartLine): Values {
  const roofing = firstOf(line);
  const typed = [...AMOUNTS, ...WORDS].map(([name]) => [name, String(roofing[name] ?? '')]);
  const { pricedPerMeter, priceLevel, itemDiscountKind, lengthMeters } = roofing;
  return {
    ...(Object.fromEntries(typed) as Typed),
    pricedPerMeter,
    priceLevel,
    itemDiscountKind,
    pieces: writeQuantity(line.qty),
    length: writeQuantity(lengthMeters),
  };
}

/** Reads what is typed, also where it is no number yet: the pricing says so. */
function roofingOf(line: CartLine, values: Values): { roofing: RoofingLine; pieces: number } {
  const amount = (text: string) => (text.trim() ? readAmount(text) : undefined);
  const amounts = AMOUNTS.map(([name]) => [name, amount(values[name])]);
  const words = WORDS.map(([name]) => [name, values[name].trim() || undefined]);
  const { pricedPerMeter, priceLevel, itemDiscountKind } = values;
  return {
    roofing: {
      ...firstOf(line),
      ...Object.fromEntries([...amounts, ...words]),
      pricedPerMeter,
      priceLevel,
      itemDiscountKind,
      lengthMeters: readMeasure(values.length) ?? 0,
    },
    pieces: readQuantity(values.pieces) ?? 0,
  };
}

function previewOf(line: CartLine, values: Values): string {
  try {
    const { roofing, pieces } = roofingOf(line, values);
    const { discountTotal, lineTotal } = calculateRoofingLine(roofing, pieces);
    return fillText('{pieces} pcs × {length} m · Discount {discount} · Final {total}', {
      pieces: writeQuantity(pieces),
      length: writeQuantity(roofing.lengthMeters),
      discount: formatPeso(discountTotal),
      total: formatPeso(lineTotal),
    });
  } catch {
    return 'Enter valid pricing and measurements.';
  }
}

interface RoofingLineEditorProps {
  item: CartLine;
  /** What the cart's other lines leave of the stock, in its unit. Absent: not counted. */
  available?: number;
  canPrice: boolean;
  /** Lets somebody who may not change prices ask who may. */
  onAskPrice?: () => Promise<boolean>;
  onSave: (roofing: RoofingLine, quantity: number) => void;
  onClose: () => void;
}

/** All that can be said of goods that are cut to length, with what they come to while it is typed. */
export function RoofingLineEditor(props: RoofingLineEditorProps) {
  const { item, available, onAskPrice, onSave, onClose } = props;
  // What the shop itself pays is not for everybody who sells, nor for whoever may change a price this once.
  const seesCost = useCan('products.edit');
  const [isAllowed, setAllowed] = useState(false);
  const canPrice = props.canPrice || isAllowed;
  const say = useVisibleText();
  const form = useForm({
    start: valuesOf(item),
    async save(values) {
      const { roofing, pieces } = roofingOf(item, values);
      try {
        calculateRoofingLine(roofing, pieces);
      } catch (error) {
        throw new UserActionError((error instanceof Error && error.message) || 'Check this line.');
      }
      const needed = stockQuantityOf({ ...item, roofing, qty: pieces });
      if (available !== undefined && needed > available + 1e-6) {
        const left = { left: writeQuantity(available), unit: item.baseUnit || item.unit };
        throw new UserActionError(fillText('Only {left} {unit} available.', left));
      }
      onSave(roofing, pieces);
    },
    onSaved: onClose,
    failedTitle: 'Check this line.',
  });
  const { pricedPerMeter, priceLevel, itemDiscountKind } = form.values;
  const number = (name: 'pieces' | 'length' | (typeof AMOUNTS)[number][0], label: string) => (
    <Cell key={name}>
      <TextField label={label} inputMode="decimal" selectTextOnFocus {...form.text(name)} />
    </Cell>
  );
  return (
    <FormDialog
      form={form}
      title={`${item.name} · ${say('Roofing / hardware')}`}
      pinnedHeader={
        <AppText aria-live="polite" variant="title">
          {previewOf(item, form.values)}
        </AppText>
      }
      saveLabel="Apply to line"
      maxWidth={860}
      onClose={onClose}
    >
      <View style={atoms.wrapMd}>
        {number('pieces', 'Quantity / pieces')}
        {number('length', 'Length per piece (meters)')}
      </View>
      {canPrice ? (
        <>
          <PaymentSelectorShell
            methods={BASES}
            selected={pricedPerMeter ? 'meter' : 'piece'}
            // A discount a metre is none a piece.
            onSelect={(id) => form.change({ pricedPerMeter: id === 'meter', discountPerMeter: '0' })}
          />
          <PaymentSelectorShell
            methods={LEVELS}
            selected={priceLevel}
            onSelect={(id) => form.change({ priceLevel: id as RoofingLine['priceLevel'] })}
          />
          <View style={atoms.wrapMd}>
            {PRICES.filter(([name]) => name !== 'costPrice' || seesCost).map(([name, label]) =>
              number(name, label),
            )}
          </View>
          <View style={atoms.wrapMd}>
            {TAKEN_OFF.filter(([name]) => pricedPerMeter || name !== 'discountPerMeter').map(
              ([name, label]) => number(name, label),
            )}
            <View style={[styles.basis, atoms.gapXs]}>
              <AppText muted variant="caption">
                Item discount basis
              </AppText>
              <PaymentSelectorShell
                methods={DISCOUNTS}
                selected={itemDiscountKind}
                onSelect={(id) => form.change({ itemDiscountKind: id as RoofingLine['itemDiscountKind'] })}
              />
            </View>
          </View>
        </>
      ) : (
        <KitButton
          compact
          tone="secondary"
          label="Change price"
          onPress={async () => setAllowed((await onAskPrice?.()) === true)}
          style={styles.ask}
        />
      )}
      <View style={atoms.wrapMd}>
        {WORDS.map(([name, label]) => (
          <Cell key={name}>
            <TextField label={label} maxLength={120} {...form.text(name)} />
          </Cell>
        ))}
      </View>
    </FormDialog>
  );
}

const Cell = ({ children }: { children: ReactNode }) => <View style={styles.cell}>{children}</View>;

const styles = StyleSheet.create({
  cell: { flexGrow: 1, flexBasis: 130, minWidth: 0 },
  basis: { flexGrow: 2, flexBasis: 260 },
  ask: { alignSelf: 'flex-start' },
});
