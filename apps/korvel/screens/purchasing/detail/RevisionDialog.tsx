import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { PurchaseOrder } from '@/apps/korvel/offline/purchasing/records';
import { PagedLines } from '@/apps/korvel/screens/purchasing/PagedLines';
import { purchaseOrderService } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { colors, radii, spacing } from '@/ui/tokens';

interface LineValues {
  quantity: string;
  cost: string;
  remarks: string;
}
interface Values {
  lines: Readonly<Record<string, LineValues>>;
}

/** Quantities, costs and remarks of an order. A cancelled one is a draft again with them. */
export function RevisionDialog({ po: latest, onClose }: { po: PurchaseOrder; onClose: () => void }) {
  // What another device changes meanwhile is not typed here.
  const [po] = useState(latest);
  const isCancelled = po.status === 'cancelled';
  const check = ({ lines }: Values): FormErrors<Values> => {
    const wrong = po.items.find(({ id }) => {
      const { quantity = '', cost = '' } = lines[id] ?? {};
      return !(readAmount(quantity) > 0 && readAmount(cost) >= 0);
    });
    return wrong
      ? { lines: fillText('Enter a valid quantity and cost for {name}.', { name: wrong.productName }) }
      : {};
  };
  const form = useForm<Values>({
    start: {
      lines: Object.fromEntries(
        po.items.map(({ id, orderedQty, unitCost, remarks = '' }) => [
          id,
          { quantity: String(orderedQty), cost: unitCost === null ? '' : String(unitCost), remarks },
        ]),
      ),
    },
    check,
    save: ({ lines }) =>
      purchaseOrderService.updateDraftItems(
        po.id,
        po.items.flatMap(
          ({ id, purchaseOrderId: _order, receivedQty: _qty, receivedMeters: _m, ...item }) => {
            const { customerAllocations: _allocations, ...line } = item;
            const { quantity = '', cost = '', remarks = '' } = lines[id] ?? {};
            return {
              ...line,
              existingItemId: id,
              orderedQty: readAmount(quantity),
              unitCost: cost.trim() ? readAmount(cost) : null,
              remarks: remarks.trim() || undefined,
            };
          },
        ),
        { reopens: isCancelled, seen: po },
      ),
    failedTitle: 'The order was not revised.',
    onSaved: onClose,
  });
  const { lines } = form.values;
  return (
    <FormDialog
      form={form}
      title={fillText(isCancelled ? 'Reuse & revise · {number}' : 'Revise · {number}', {
        number: po.poNumber,
      })}
      subtitle="Update quantities, costs, or item remarks. Received quantities cannot be reduced."
      saveLabel={form.isSaving ? 'Saving…' : isCancelled ? 'Save as reusable draft' : 'Save revision'}
      maxWidth={620}
      preferredHeight={720}
      onClose={onClose}
    >
      <PagedLines items={po.items}>
        {({ id, productName: product, unit }) => {
          const line = lines[id] ?? { quantity: '', cost: '', remarks: '' };
          const change = (next: Partial<LineValues>) =>
            form.change({ lines: { ...lines, [id]: { ...line, ...next } } });
          return (
            <View key={id} style={styles.line}>
              <AppText translate={false} style={atoms.semibold}>
                {product}
              </AppText>
              <View style={atoms.wrapMd}>
                <View style={styles.field}>
                  <TextField
                    label="Ordered quantity"
                    aria-label={fillText('Ordered quantity for {product}', { product })}
                    value={line.quantity}
                    onChangeText={(quantity) => change({ quantity })}
                    inputMode="decimal"
                    selectTextOnFocus
                    right={
                      <AppText translate={false} muted>
                        {unit}
                      </AppText>
                    }
                  />
                </View>
                <View style={styles.field}>
                  <MoneyField
                    label="Unit cost"
                    placeholder="TBD"
                    aria-label={fillText('Unit cost for {product}', { product })}
                    value={line.cost}
                    onChangeText={(cost) => change({ cost })}
                  />
                </View>
              </View>
              <TextField
                label="Item remarks"
                placeholder="Optional item remark"
                aria-label={fillText('Remarks for {product}', { product })}
                value={line.remarks}
                onChangeText={(remarks) => change({ remarks })}
              />
            </View>
          );
        }}
      </PagedLines>
      {form.errors.lines ? (
        <AppText role="alert" style={atoms.danger}>
          {form.errors.lines}
        </AppText>
      ) : null}
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  line: {
    gap: spacing.sm,
    padding: spacing.md,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.md,
  },
  field: { flexGrow: 1, flexBasis: 150, minWidth: 0 },
});
