import { useState } from 'react';
import { View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { QuantityRow } from '@/apps/korvel/components/orders/QuantityRow';
import { AmountRow } from '@/apps/korvel/components/pos/AmountRow';
import { useOwnerPinGate } from '@/apps/korvel/components/settings/useOwnerPinGate';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import { findOrder, type OrderRef } from '@/apps/korvel/services/orders/changeOrder';
import { heldByCustomer, planReturn, returnOrdered } from '@/apps/korvel/services/orders/returnOrdered';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { readQuantity } from '@/platform/values/typedQuantity';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitSwitch } from '@/ui/kit/KitSwitch';
import { useVisibleText } from '@/ui/language/useVisibleText';

/** Takes back goods of an order, and shows what that does to the bill while it is typed. */
export function ReturnGoodsDialog({ order: ref, onClose }: { order: OrderRef; onClose: () => void }) {
  const { businessId, branchId, orderId } = ref;
  // The id is that of this form: pressed again after an answer that got lost, it takes nothing back twice.
  const [id] = useState(newUuid);
  const [typed, setTyped] = useState<Readonly<Record<string, string>>>({});
  const [restock, setRestock] = useState(true);
  const gate = useOwnerPinGate({ businessId, branchId });
  const say = useVisibleText();
  const { value: order } = useLoaded({
    of: { businessId, branchId, orderId },
    domains: ['operations'],
    load: () => findOrder(ref),
  });
  const held = order ? heldByCustomer(order) : new Map<string, number>();
  const lines = order
    ? readOrder(order).standing.flatMap(({ line }) => {
        const most = held.get(line.id) ?? 0;
        return most > 0 ? [{ ...line, most }] : [];
      })
    : [];
  const quantities = Object.fromEntries(
    lines.map((line) => [line.id, Math.min(line.most, readQuantity(typed[line.id] ?? '') ?? 0)]),
  );
  const { worth, payBack } = order ? planReturn(order, quantities) : { worth: 0, payBack: 0 };
  const form = useForm({
    start: { reason: '' },
    check: ({ reason }) => ({ reason: reason.trim() ? undefined : 'Say why the goods came back.' }),
    async save({ reason }) {
      const detail = order ? readOrder(order).details.number : '';
      const approval = await gate.approveVoid('refund', { businessId, branchId, detail });
      if (!approval) return;
      const done = await returnOrdered(ref, { id, quantities, reason, restock, approval });
      onClose();
      if (done.payBack > 0) {
        const ways = done.tenders.map(
          ({ method, amount }) => `${say(paymentMethodLabel(method))} ${formatPeso(amount)}`,
        );
        void notify(fillText('Give back {amount}', { amount: formatPeso(done.payBack) }), ways.join(' · '));
      }
    },
    failedTitle: 'The goods were not taken back',
  });
  return (
    <FormDialog
      form={form}
      title="Return goods"
      subtitle="Enter how much came back of each item."
      saveLabel={
        payBack > 0 ? fillText('Take back and pay {amount}', { amount: formatPeso(payBack) }) : 'Take back'
      }
      onClose={onClose}
    >
      {lines.map((line) => (
        <QuantityRow
          key={line.id}
          line={line}
          there="The customer has {quantity} {unit}"
          quantity={line.most}
          typed={typed[line.id] ?? ''}
          onChange={(text) => setTyped({ ...typed, [line.id]: text })}
        />
      ))}
      <View style={atoms.line}>
        <AppText style={atoms.fill}>Restock returned items</AppText>
        <KitSwitch name="Restock returned items" value={restock} onChange={setRestock} />
      </View>
      <TextField label="Reason" {...form.text('reason')} />
      <View style={atoms.gapXs}>
        <AmountRow label="Taken off the bill" tone="less" amount={worth} />
        <AmountRow label="To give back now" tone="total" amount={payBack} />
      </View>
      {gate.pinPromptElement}
    </FormDialog>
  );
}
