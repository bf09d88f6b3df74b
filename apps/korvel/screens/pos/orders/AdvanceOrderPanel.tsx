import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { ScheduleFields } from '@/apps/korvel/components/orders/advance/ScheduleFields';
import { NumberField } from '@/apps/korvel/components/pos/checkout/NumberField';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import {
  type AdvanceOrderDetails,
  type AdvanceSchedule,
  readSchedule,
} from '@/apps/korvel/services/orders/advanceOrderRules';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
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
  /** What else belongs to the order, and what it comes to with that. */
  details: ReactNode;
}

/** Asks for when the order is, for whom, and what is paid of it today. */
export function AdvanceOrderPanel(props: AdvanceOrderPanelProps) {
  const { vertical, total, schedule, onEnter, hasCustomer, isRevision, busy, onReady } = props;
  const { deposit } = schedule;
  const ready = readSchedule(schedule, { vertical, total, hasCustomer });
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
      <ScheduleFields
        vertical={vertical}
        schedule={schedule}
        onEnter={onEnter}
        date={{ label: 'Pickup / delivery date', required: true }}
        prep={{ date: 'Kitchen prep date', time: 'Kitchen prep time' }}
        pickup={isFoodService(vertical) ? 'Take-out / Pickup' : 'Pickup'}
        address={{
          label: 'Delivery Address',
          required: true,
          placeholder: 'Street, barangay, city',
          value: schedule.deliveryAddress,
          onChangeText: (deliveryAddress) => onEnter({ deliveryAddress }),
        }}
      />
      {props.details}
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
  balance: { alignItems: 'flex-end', justifyContent: 'center' },
  problem: { color: colors.warning, fontWeight: fontWeight.semibold, textAlign: 'center' },
  confirm: { minHeight: 56 },
});
