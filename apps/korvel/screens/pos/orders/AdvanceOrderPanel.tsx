import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { NumberField } from '@/apps/korvel/components/pos/checkout/NumberField';
import { PaymentSelectorShell } from '@/apps/korvel/components/pos/checkout/PaymentSelectorShell';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import {
  type AdvanceOrderDetails,
  type AdvanceSchedule,
  prepOf,
  readSchedule,
} from '@/apps/korvel/services/orders/advanceOrderRules';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { TimeDropdown } from '@/ui/forms/TimeDropdown';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight } from '@/ui/tokens';

interface AdvanceOrderPanelProps {
  vertical: BusinessVerticalId;
  total: number;
  schedule: AdvanceSchedule;
  onEnter: (fields: Partial<AdvanceSchedule>) => void;
  hasCustomer: boolean;
  /** An order that is being changed: what was paid of it stays. */
  isRevision: boolean;
  busy: boolean;
  onReady: (details: AdvanceOrderDetails) => void;
  onClose: () => void;
  /** Who receives it. */
  children: ReactNode;
}

const fulfillmentIn = (vertical: BusinessVerticalId) => [
  { id: 'pickup', label: isFoodService(vertical) ? 'Take-out / Pickup' : 'Pickup' },
  { id: 'delivery', label: 'Delivery' },
];

/** For when, for whom, and what is paid of it today. */
export function AdvanceOrderPanel(props: AdvanceOrderPanelProps) {
  const { vertical, total, schedule, onEnter, hasCustomer, isRevision, busy, onReady } = props;
  const { readyDate, readyTime, fulfillmentType, deliveryAddress, deposit } = schedule;
  const ready = readSchedule(schedule, { vertical, total, hasCustomer });
  const prep = prepOf(schedule);
  const label = isRevision
    ? 'Save changes'
    : deposit > 0
      ? fillText('Take deposit of {amount}', { amount: formatPeso(deposit) })
      : 'Log Advance Order';
  return (
    <PanelFrame
      title="Advance Order Details"
      subtitle={fillText('Order total: {amount}', { amount: formatPeso(total) })}
      onClose={props.onClose}
      footer={
        <>
          {typeof ready === 'string' ? (
            <AppText aria-live="polite" style={styles.problem}>
              {ready}
            </AppText>
          ) : null}
          <KitButton
            label={label}
            busy={busy}
            disabled={typeof ready === 'string'}
            onPress={() => typeof ready !== 'string' && onReady(ready)}
            style={styles.confirm}
          />
        </>
      }
    >
      {props.children}
      <View style={atoms.row}>
        <View style={styles.date}>
          <DateInput
            label="Pickup / delivery date"
            required
            allowClear={false}
            value={readyDate}
            onChange={(date) => onEnter({ readyDate: date })}
          />
        </View>
        <View style={atoms.fill}>
          <TimeDropdown
            compact
            label="Pickup / delivery time"
            allowClear={false}
            value={readyTime}
            onChange={(time) => onEnter({ readyTime: time })}
          />
        </View>
      </View>
      {isFoodService(vertical) ? (
        <>
          <View style={atoms.row}>
            <View style={styles.date}>
              <DateInput
                label="Kitchen prep date"
                allowClear={false}
                value={prep.prepDate}
                onChange={(prepDate) => onEnter({ ...prep, prepDate })}
              />
            </View>
            <View style={atoms.fill}>
              <TimeDropdown
                compact
                label="Kitchen prep time"
                allowClear={false}
                value={prep.prepTime}
                onChange={(prepTime) => onEnter({ ...prep, prepTime })}
              />
            </View>
          </View>
          <AppText muted variant="caption">
            The kitchen gets it then, an hour before pickup by default.
          </AppText>
        </>
      ) : null}
      <PaymentSelectorShell
        methods={fulfillmentIn(vertical)}
        selected={fulfillmentType}
        onSelect={(id) => onEnter({ fulfillmentType: id as AdvanceSchedule['fulfillmentType'] })}
      />
      {fulfillmentType === 'delivery' ? (
        <TextField
          label="Delivery Address"
          required
          placeholder="Street, barangay, city"
          value={deliveryAddress}
          onChangeText={(text) => onEnter({ deliveryAddress: text })}
        />
      ) : null}
      {isRevision ? null : (
        <View style={atoms.row}>
          <View style={atoms.fill}>
            <NumberField
              label="Deposit amount"
              placeholder="0.00"
              value={deposit || undefined}
              read={readAmount}
              onChange={(amount) => onEnter({ deposit: amount })}
            />
          </View>
          <View style={[atoms.fill, styles.balance]}>
            <AppText muted variant="caption">
              Balance
            </AppText>
            <AppText translate={false} variant="title">
              {formatPeso(Math.max(0, roundMoney(total - deposit)))}
            </AppText>
          </View>
        </View>
      )}
    </PanelFrame>
  );
}

const styles = StyleSheet.create({
  // A date with its year needs more than half of a small phone.
  date: { width: 180 },
  balance: { alignItems: 'flex-end', justifyContent: 'center' },
  problem: { color: colors.warning, fontWeight: fontWeight.semibold, textAlign: 'center' },
  confirm: { minHeight: 56 },
});
