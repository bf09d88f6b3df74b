import { useState } from 'react';
import { View } from 'react-native';
import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import { pieceLengthOf } from '@/apps/korvel/offline/pos/roofingLine';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import { cutsInStock } from '@/apps/korvel/services/pos/cart/cartLines';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { fillText } from '@/platform/values/filledText';
import { readMeasure, readQuantity, writeQuantity } from '@/platform/values/typedQuantity';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';

interface LengthFieldsProps {
  line: CartLine;
  cart: PosCart;
  onEnter?: () => void;
}

/** Wire, roofing and pipes: so many pieces, each so long. */
export function LengthFields({ line, cart, onEnter }: LengthFieldsProps) {
  const { roofing, qty } = line;
  const [typed, setTyped] = useState<{ field: 'pieces' | 'meters'; text: string; error?: string }>();
  if (!roofing) return null;

  function type(field: 'pieces' | 'meters', text: string) {
    const value = field === 'pieces' ? readQuantity(text) : readMeasure(text);
    const pieces = field === 'pieces' ? value : qty;
    const meters = field === 'meters' ? value : roofing?.lengthMeters;
    if (!roofing || !pieces || !meters) return setTyped({ field, text });
    const there = cutsInStock(cart.view().cart, line, pieces, meters);
    const isShort = there.pieces < pieces || there.lengthMeters < meters;
    const left =
      there.pieces < pieces ? writeQuantity(there.pieces) : `${writeQuantity(there.lengthMeters)} m`;
    setTyped({ field, text, error: isShort ? fillText('Only {left} left', { left }) : undefined });
    if (there.pieces > 0 && there.lengthMeters > 0) {
      const cut = { ...roofing, lengthMeters: there.lengthMeters };
      cart.setRoofingPricing(posCartLineKey(line), cut, there.pieces);
    }
  }

  const field = (name: 'pieces' | 'meters', label: string, value: number, autoFocus = false) => (
    <View style={atoms.fill}>
      <TextField
        label={label}
        inputMode="decimal"
        selectTextOnFocus
        autoFocus={autoFocus}
        value={typed?.field === name ? typed.text : writeQuantity(value)}
        onChangeText={(text) => type(name, text)}
        onBlur={() => setTyped(undefined)}
        onSubmitEditing={onEnter}
        error={typed?.field === name ? typed.error : undefined}
      />
    </View>
  );
  return (
    <View style={atoms.row}>
      {field('pieces', 'Pieces', qty)}
      {field('meters', 'Meters each', roofing.lengthMeters, pieceLengthOf(line.metersPerUnit) === undefined)}
    </View>
  );
}
