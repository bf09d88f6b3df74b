import Minus from 'lucide-react-native/icons/minus';
import Plus from 'lucide-react-native/icons/plus';
import Trash2 from 'lucide-react-native/icons/trash-2';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import { measureKindOf } from '@/apps/korvel/offline/pos/measureKind';
import { pricedUnit } from '@/apps/korvel/offline/pos/measureWords';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import {
  type AlikeLines,
  alikeLines,
  type LinesApart,
  shareQuantity,
  takenApart,
} from '@/apps/korvel/services/pos/cart/alikeLines';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { searchPosCatalogShell } from '@/apps/korvel/services/pos/posCatalog';
import { fillText } from '@/platform/values/filledText';
import { formatPrice, readAmount } from '@/platform/values/money';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const MOST_FOUND = 8;

interface OrderLinesEditorProps {
  cart: PosCart;
  /** Shows what else can be said of a line. */
  below?: (line: CartLine) => ReactNode;
}

/** Edits what an order is made of, in a cart of its own: nothing is stored until its form is saved. */
export function OrderLinesEditor({ cart, below }: OrderLinesEditorProps) {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const { cart: lines, additionalCharges } = usePosLocalState(cart);
  /** What somebody has seen one by one stays so: no field moves away from under their fingers. */
  const [apart, setApart] = useState<LinesApart>(new Map());
  const [query, setQuery] = useState('');
  const { value: found = [] } = useLoaded({
    of: query ? [businessId, branchId] : undefined,
    by: query,
    domains: ['catalog'],
    load: async () => {
      const asked = { businessId, branchId, vertical: vertical.id, query };
      return (await searchPosCatalogShell(asked, { limit: MOST_FOUND })).records.slice(0, MOST_FOUND);
    },
  });
  return (
    <View style={atoms.gapSm}>
      {(below ? lines.map((line): AlikeLines => [line]) : alikeLines(lines, additionalCharges, apart)).map(
        (alike) => (
          <Line
            key={posCartLineKey(alike[0])}
            lines={alike}
            cart={cart}
            isCooked={vertical.food !== undefined}
            onPart={() => setApart(new Map([...takenApart(alike), ...apart]))}
          >
            {below?.(alike[0])}
          </Line>
        ),
      )}
      <SearchField
        placeholder={vertical.food ? 'Search menu item to add…' : 'Search item to add…'}
        value={query}
        onChange={setQuery}
      />
      {query
        ? found.map((product) => (
            <KitListRow
              key={product.id}
              translate={false}
              wraps
              title={product.name}
              subtitle={product.category}
              right={formatPrice(product.price)}
              onPress={() => {
                // Goods that are wanted on another day may have to be bought or made first.
                cart.addProduct({ ...product, status: 'available', availableStock: undefined }, true);
                setQuery('');
              }}
            />
          ))
        : null}
    </View>
  );
}

interface LineProps {
  lines: AlikeLines;
  cart: PosCart;
  isCooked: boolean;
  /** Shows the lines one by one. */
  onPart: () => void;
  children: ReactNode;
}

function Line({ lines, cart, isCooked, onPart, children }: LineProps) {
  const [line] = lines;
  const key = posCartLineKey(line);
  const [typed, setTyped] = useState<string>();
  const { name, price, note = '', modifiers = [] } = line;
  const qty = lines.reduce((sum, each) => sum + each.qty, 0);
  const isOne = lines.length === 1;
  const change = (quantity: number) => {
    setTyped(undefined);
    for (const [each, own] of shareQuantity(lines, quantity)) cart.updateQty(each, own);
  };
  return (
    <View style={styles.line}>
      <View style={atoms.line}>
        <View style={atoms.words}>
          <AppText translate={false} style={atoms.semibold}>
            {name}
          </AppText>
          <AppText translate={false} muted variant="caption">
            {[
              `${formatPrice(price)} / ${pricedUnit(line) || 'pc'}`,
              ...modifiers.map((modifier) => modifier.name),
              isOne ? '' : note,
            ]
              .filter(Boolean)
              .join(' · ')}
          </AppText>
        </View>
        <Tappable
          aria-label={fillText('Remove {name}', { name })}
          onPress={() => {
            for (const each of lines) cart.dropLine(posCartLineKey(each));
          }}
          style={styles.button}
        >
          <Trash2 size={18} color={colors.danger} />
        </Tappable>
      </View>
      <View style={atoms.lineWrap}>
        <Tappable
          aria-label={fillText('Less of {name}', { name })}
          disabled={qty <= 1}
          onPress={() => change(qty - 1)}
          style={[styles.button, styles.step]}
        >
          <Minus size={18} color={colors.brandDark} />
        </Tappable>
        {isOne ? (
          <View style={styles.quantity}>
            <TextField
              aria-label={fillText('Quantity for {name}', { name })}
              inputMode="decimal"
              selectTextOnFocus
              value={typed ?? writeQuantity(qty)}
              onChangeText={(text) => {
                setTyped(text);
                // An emptied field is one that somebody is about to fill.
                if (readAmount(text) > 0) cart.updateQty(key, readAmount(text));
              }}
              onBlur={() => setTyped(undefined)}
            />
          </View>
        ) : (
          <AppText translate={false} style={[styles.quantity, styles.count]}>
            {writeQuantity(qty)}
          </AppText>
        )}
        <Tappable
          aria-label={fillText('More of {name}', { name })}
          onPress={() => change(qty + 1)}
          style={[styles.button, styles.step]}
        >
          <Plus size={18} color={colors.brandDark} />
        </Tappable>
        {isOne ? (
          <View style={styles.note}>
            <TextField
              aria-label={fillText('Note for {name}', { name })}
              placeholder={isCooked ? 'Kitchen note' : 'Note'}
              value={note}
              // Emptied, the line is like others again, and would join them.
              onFocus={onPart}
              onChangeText={(text) => cart.setCartItemNote(key, text)}
            />
          </View>
        ) : (
          <KitButton tone="quiet" label="One by one" onPress={onPart} style={styles.part} />
        )}
      </View>
      <LengthOfPiece line={line} cart={cart} />
      {!isCooked && measureKindOf(line) === 'weight' ? <WeightOfPiece line={line} cart={cart} /> : null}
      {children}
    </View>
  );
}

/** Nails by the bag: so many, each so heavy. The quantity above is what they weigh together. */
function WeightOfPiece({ line, cart }: { line: CartLine; cart: PosCart }) {
  const { qty, name, quantityUnits: pieces = 1, weightPerUnitKg: kilos = qty / pieces } = line;
  const [typed, setTyped] = useState<{ field: 'pieces' | 'kilos'; text: string }>();
  const change = (field: 'pieces' | 'kilos') => (text: string) => {
    setTyped({ field, text });
    const next = { pieces, kilos, [field]: readAmount(text) };
    cart.updateMeasuredQuantity(posCartLineKey(line), next.pieces, next.kilos);
  };
  const shown = (field: 'pieces' | 'kilos', value: number) =>
    typed?.field === field ? typed.text : writeQuantity(value);
  const field = { inputMode: 'decimal', selectTextOnFocus: true, onBlur: () => setTyped(undefined) } as const;
  return (
    <View style={atoms.lineWrap}>
      <View style={styles.measure}>
        <TextField
          {...field}
          label="Pieces"
          accessibilityLabel={fillText('Pieces of {name}', { name })}
          value={shown('pieces', pieces)}
          onChangeText={change('pieces')}
        />
      </View>
      <View style={styles.measure}>
        <TextField
          {...field}
          label="Weight per item (kg)"
          accessibilityLabel={fillText('Weight for {name}', { name })}
          value={shown('kilos', kilos)}
          onChangeText={change('kilos')}
        />
      </View>
      <AppText translate={false} muted>
        {`${writeQuantity(pieces)} × ${writeQuantity(kilos)} kg = ${writeQuantity(qty)} kg`}
      </AppText>
    </View>
  );
}

/** Roofing and pipes are cut: so many pieces, each so long. */
function LengthOfPiece({ line, cart }: { line: CartLine; cart: PosCart }) {
  const { roofing, qty, name } = line;
  const [typed, setTyped] = useState<{ text: string; error?: string }>();
  if (!roofing) return null;
  function change(text: string) {
    const lengthMeters = readAmount(text);
    setTyped({ text });
    if (!(lengthMeters > 0) || !roofing) return;
    try {
      cart.setRoofingPricing(posCartLineKey(line), { ...roofing, lengthMeters }, qty);
    } catch (failure) {
      // The line's discount would leave nothing of a piece that short.
      setTyped({ text, error: failure instanceof Error ? failure.message : '' });
    }
  }
  return (
    <View style={atoms.lineWrap}>
      <View style={styles.measure}>
        <TextField
          label="Length per item (m)"
          accessibilityLabel={fillText('Length for {name}', { name })}
          inputMode="decimal"
          selectTextOnFocus
          value={typed?.text ?? writeQuantity(roofing.lengthMeters)}
          onChangeText={change}
          onBlur={() => setTyped(undefined)}
          error={typed?.error}
        />
      </View>
      <AppText translate={false} muted>
        {`${writeQuantity(qty)} × ${writeQuantity(roofing.lengthMeters)} m`}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  line: {
    gap: spacing.xs,
    padding: spacing.sm,
    paddingLeft: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  button: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: radii.md },
  step: { backgroundColor: colors.accentSoft },
  quantity: { width: 84 },
  count: { width: 48, textAlign: 'center', fontWeight: fontWeight.bold },
  /** On a small phone it stands below: a note is more than a word. */
  note: { flexGrow: 1, flexShrink: 1, flexBasis: 132 },
  /** Read whole on a small phone. */
  part: { flex: 1, paddingHorizontal: 0 },
  /** So wide that its label is read whole: on a phone the sum stands below. */
  measure: { flexGrow: 1, flexBasis: 132 },
});
