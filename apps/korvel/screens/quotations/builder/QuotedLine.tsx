import Minus from 'lucide-react-native/icons/minus';
import Plus from 'lucide-react-native/icons/plus';
import Trash2 from 'lucide-react-native/icons/trash-2';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import type { PlenboQuotationLine } from '@/apps/korvel/offline/orders/quotations/quotation';
import { sumsOfLine } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, formatPrice } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { noFocusRing } from '@/ui/focusRing';
import { useScrollToField } from '@/ui/forms/FieldScroller';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface QuotedLineProps {
  line: PlenboQuotationLine;
  /** The line was added this moment, at the end of the list: the next thing to say is how many. */
  isNewest: boolean;
  /** Opens the line's price, discount and words. */
  onOpen: () => void;
  /** None takes it out. */
  onQuantity: (quantity: number) => void;
}

export function QuotedLine({ line, isNewest, onOpen, onQuantity }: QuotedLineProps) {
  const row = useRef<View>(null);
  const scrollTo = useScrollToField();
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever has scrolled away since stays there
  useEffect(() => {
    if (isNewest && row.current) scrollTo(row.current);
  }, [isNewest]);
  const { description, finalUnitPrice, unit, quantity, lineType } = line;
  const { net, discount } = sumsOfLine(line);
  const isNote = lineType === 'note';
  return (
    <View ref={row} style={styles.line}>
      <Tappable
        aria-label={fillText('Price and discount of {name}', { name: description })}
        onPress={onOpen}
        style={atoms.line}
      >
        <AppText translate={false} style={[atoms.fill, atoms.semibold]}>
          {description}
        </AppText>
        {isNote ? null : (
          <AppText translate={false} style={styles.amount}>
            {formatPeso(net)}
          </AppText>
        )}
      </Tappable>
      <View style={atoms.line}>
        <Tappable onPress={onOpen} style={atoms.fill}>
          {isNote ? (
            <AppText muted variant="caption">
              Note
            </AppText>
          ) : (
            <>
              <AppText translate={false} muted variant="caption">
                {`${formatPrice(finalUnitPrice)} / ${unit || 'unit'}`}
              </AppText>
              <AppText variant="caption" style={styles.discount}>
                {discount > 0
                  ? fillText('Discount − {amount}', { amount: formatPeso(discount) })
                  : 'Discount'}
              </AppText>
            </>
          )}
        </Tappable>
        <WholeQuantityInput
          name={description}
          value={isNote ? 1 : quantity}
          isOne={isNote}
          onChange={onQuantity}
        />
      </View>
    </View>
  );
}

interface WholeQuantityInputProps {
  name: string;
  value: number;
  /** There is one of it, or none. */
  isOne?: boolean;
  onChange: (quantity: number) => void;
}

function WholeQuantityInput({ name, value, isOne = false, onChange }: WholeQuantityInputProps) {
  const [typed, setTyped] = useState<string>();
  const say = useVisibleText();
  function type(text: string) {
    const digits = text.replace(/\D/g, '');
    setTyped(digits);
    // The number is passed on at once: who presses on from here, or whose battery dies, has not left the
    // field.
    if (Number.parseInt(digits, 10) > 0) onChange(Number.parseInt(digits, 10));
  }
  function end() {
    if (typed !== undefined) onChange(Number.parseInt(typed, 10) || 0);
    setTyped(undefined);
  }
  const isLast = value <= 1;
  return (
    <View style={styles.quantity}>
      <Tappable
        aria-label={fillText(isLast ? 'Remove {name}' : 'Less of {name}', { name })}
        onPress={() => onChange(value - 1)}
        style={atoms.touch}
      >
        {isLast ? <Trash2 size={18} color={colors.danger} /> : <Minus size={18} color={colors.brandDark} />}
      </Tappable>
      {isOne ? null : (
        <>
          <TextInput
            aria-label={say('Item quantity')}
            inputMode="numeric"
            enterKeyHint="done"
            selectTextOnFocus
            value={typed ?? String(Math.max(1, Math.round(value)))}
            onChangeText={type}
            onBlur={end}
            onSubmitEditing={end}
            style={[styles.number, noFocusRing]}
          />
          <Tappable
            aria-label={fillText('More of {name}', { name })}
            onPress={() => onChange(value + 1)}
            style={atoms.touch}
          >
            <Plus size={18} color={colors.brandDark} />
          </Tappable>
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  line: {
    gap: spacing.xs,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.md,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  amount: { fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  discount: { color: colors.brandDark, fontWeight: fontWeight.semibold },
  quantity: {
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
  },
  number: {
    width: 52,
    height: 44,
    padding: 0,
    textAlign: 'center',
    color: colors.text,
    fontSize: 17,
    fontWeight: fontWeight.semibold,
    fontVariant: ['tabular-nums'],
  },
});
