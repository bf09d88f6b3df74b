import Minus from 'lucide-react-native/icons/minus';
import Plus from 'lucide-react-native/icons/plus';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { DiscountSection } from '@/apps/korvel/components/pos/checkout/DiscountSection';
import { NumberField } from '@/apps/korvel/components/pos/checkout/NumberField';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import type { PosDiscount } from '@/apps/korvel/offline/pos/types';
import { partDue } from '@/apps/korvel/services/orders/bills/payPart';
import { lacksIdNumber } from '@/apps/korvel/services/pos/discounts/discountChoice';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii } from '@/ui/tokens';

export interface ShareOfBill {
  share: number;
  discount?: PosDiscount;
  /** Who still pay, with this one. */
  guests: number;
}

interface SplitBillProps {
  balance: number;
  guests?: number;
  onPay: (part: ShareOfBill) => void;
  onClose: () => void;
}

/**
 * Lets each guest pay their own part: an equal one, or what they say. A senior's card takes its discount off
 * that part alone.
 */
export function SplitBill({ balance, guests: atTable = 2, onPay, onClose }: SplitBillProps) {
  const [guests, setGuests] = useState(Math.max(1, atTable));
  const [typed, setTyped] = useState<number>();
  const [discount, setDiscount] = useState<PosDiscount>();
  const share = Math.min(balance, typed ?? roundMoney(balance / guests));
  const { amount, allowance } = partDue(share, discount);
  const change = (next: number) => {
    setTyped(undefined);
    setGuests(Math.max(1, next));
  };
  return (
    <PanelFrame
      title="Split the bill"
      subtitle={fillText('Remaining {amount}', { amount: formatPeso(balance) })}
      onClose={onClose}
      footer={
        <KitButton
          label={fillText('Take {amount}', { amount: formatPeso(amount) })}
          disabled={!(amount > 0) || lacksIdNumber(discount)}
          onPress={() => onPay({ share, discount, guests })}
          style={styles.pay}
        />
      }
    >
      <View style={atoms.rowMd}>
        <View style={atoms.fill}>
          <AppText muted variant="caption">
            Guests who still pay
          </AppText>
          <View style={atoms.line}>
            <Tappable aria-label="One guest less" onPress={() => change(guests - 1)} style={styles.step}>
              <Minus size={20} color={colors.brandDark} />
            </Tappable>
            <AppText translate={false} style={styles.guests}>
              {guests}
            </AppText>
            <Tappable aria-label="One guest more" onPress={() => change(guests + 1)} style={styles.step}>
              <Plus size={20} color={colors.brandDark} />
            </Tappable>
          </View>
        </View>
        <View style={atoms.fill}>
          <NumberField
            key={typed === undefined ? guests : 'typed'}
            label="This guest's part"
            value={share}
            read={readAmount}
            onChange={setTyped}
          />
        </View>
      </View>
      <DiscountSection
        discount={discount}
        discountTotal={allowance}
        subtotal={share}
        onChange={setDiscount}
      />
    </PanelFrame>
  );
}

const styles = StyleSheet.create({
  step: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
  guests: { minWidth: 36, textAlign: 'center', fontSize: 20, fontWeight: fontWeight.bold },
  pay: { minHeight: 56 },
});
