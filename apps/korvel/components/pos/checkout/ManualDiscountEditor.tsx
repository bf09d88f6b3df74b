import { View } from 'react-native';
import type { PosDiscount } from '@/apps/korvel/offline/pos/types';
import { readNumber, readPercent } from '@/apps/korvel/services/pos/discounts/discountChoice';
import { atoms } from '@/ui/atoms';
import { SideBySide } from '@/ui/forms/SideBySide';
import { TextField } from '@/ui/forms/TextField';
import { NumberField } from './NumberField';
import { PaymentSelectorShell } from './PaymentSelectorShell';

const KINDS = [
  { id: 'percentage', label: 'Percentage' },
  { id: 'fixed', label: 'Fixed amount' },
];

interface ManualDiscountEditorProps {
  discount: PosDiscount;
  onChange: (discount: PosDiscount) => void;
}

export function ManualDiscountEditor({ discount, onChange }: ManualDiscountEditorProps) {
  const isPercentage = discount.kind === 'percentage';
  const choose = (kind: string) =>
    onChange(
      kind === 'percentage'
        ? { ...discount, kind, amount: undefined }
        : { ...discount, kind: 'fixed', rate: undefined },
    );
  return (
    <View style={atoms.gapSm}>
      <PaymentSelectorShell
        methods={KINDS}
        selected={isPercentage ? 'percentage' : 'fixed'}
        onSelect={choose}
      />
      <SideBySide>
        <NumberField
          key={discount.kind}
          label={isPercentage ? 'Percent' : 'Amount ₱'}
          placeholder="0"
          value={isPercentage ? discount.rate : discount.amount}
          read={isPercentage ? readPercent : readNumber}
          onChange={(value) => onChange({ ...discount, [isPercentage ? 'rate' : 'amount']: value })}
        />
        <NumberField
          label="Minimum"
          value={discount.minimumSubtotal ?? 0}
          read={readNumber}
          onChange={(minimumSubtotal) => onChange({ ...discount, minimumSubtotal })}
        />
      </SideBySide>
      <TextField
        label="Name"
        value={discount.name ?? 'Manual'}
        onChangeText={(name) => onChange({ ...discount, name })}
      />
    </View>
  );
}
