import { StyleSheet, View } from 'react-native';
import { CustomerField } from '@/apps/korvel/components/customers/CustomerField';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { sumOf } from '@/apps/korvel/offline/purchasing/pieces';
import type { PurchaseOrder, PurchaseOrderItem } from '@/apps/korvel/offline/purchasing/types';
import { nameOfLine } from '@/apps/korvel/services/purchasing/documents/paperWords';
import { purchaseOrderService } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { Tappable } from '@/ui/Tappable';
import { colors, radii } from '@/ui/tokens';

const COLORS = ['#FACC15', '#93C5FD', '#86EFAC', '#FCA5A5', '#FDBA74', '#C4B5FD'] as const;

interface AllocationDialogProps {
  po: PurchaseOrder;
  item: PurchaseOrderItem;
  onClose: () => void;
}

/** Sets goods of a line aside for somebody. */
export function AllocationDialog({ po, item, onClose }: AllocationDialogProps) {
  const { orderedQty, orderedMeters, receivedQty = 0, customerAllocations = [], unit } = item;
  const unallocated = Math.max(
    0,
    sumOf([orderedQty, ...customerAllocations.map(({ quantity }) => -quantity)]),
  );
  const form = useForm({
    start: {
      customerName: '',
      customerId: undefined as string | undefined,
      quantity: unallocated > 0 ? String(unallocated) : '',
      orderNumber: '',
      labelColor: COLORS[0] as string,
    },
    check: ({ customerName, quantity }) => ({
      ...(!customerName.trim() && { customerName: 'Choose or enter a customer.' }),
      ...(!(readAmount(quantity) > 0) && { quantity: 'Allocated quantity must be greater than zero.' }),
    }),
    save({ customerName, customerId, quantity: typed, orderNumber, labelColor }) {
      const quantity = readAmount(typed);
      return purchaseOrderService.allocateCustomer({
        purchaseOrderId: po.id,
        itemId: item.id,
        customerName,
        quantity,
        labelColor,
        ...(customerId && { customerId }),
        ...(orderNumber.trim() && { orderNumber: orderNumber.trim() }),
        ...(orderedMeters && { meters: sumOf([(quantity * orderedMeters) / orderedQty]) }),
      });
    },
    failedTitle: 'The goods were not reserved.',
    onSaved: onClose,
  });
  const { customerName, customerId, labelColor } = form.values;
  return (
    <FormDialog
      form={form}
      title={fillText('Allocate {product}', { product: nameOfLine(item) })}
      subtitle={
        receivedQty > 0
          ? 'Assign received store stock to a customer, then mark it allocated when delivered to the client.'
          : 'Reserve incoming stock for the customer. Receiving it at the store will make the allocation ready.'
      }
      saveLabel={form.isSaving ? 'Saving…' : 'Reserve for customer'}
      onClose={onClose}
    >
      <CustomerField
        branch={po}
        label="Search customer"
        name={customerName}
        customerId={customerId}
        onChange={(customer) => form.change({ customerId: undefined, ...customer })}
        error={form.errors.customerName}
      />
      <View style={atoms.rowMd}>
        <View style={atoms.fill}>
          <TextField
            label="Quantity"
            inputMode="decimal"
            selectTextOnFocus
            right={
              <AppText translate={false} muted>
                {unit}
              </AppText>
            }
            {...form.text('quantity')}
          />
        </View>
        <View style={atoms.fill}>
          <TextField label="Customer order no. (optional)" {...form.text('orderNumber')} />
        </View>
      </View>
      <AppText style={atoms.semibold}>Label color</AppText>
      <View style={atoms.row}>
        {COLORS.map((color) => (
          <Tappable
            key={color}
            role="radio"
            aria-checked={labelColor === color}
            aria-label={fillText('Choose {color} allocation color', { color })}
            onPress={() => form.change({ labelColor: color })}
            style={[styles.swatch, { backgroundColor: color }, labelColor === color && styles.chosen]}
          />
        ))}
      </View>
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  swatch: { width: 44, height: 44, borderRadius: radii.pill, borderWidth: 3, borderColor: colors.surface },
  chosen: { borderColor: colors.text },
});
