import { View } from 'react-native';
import { GoodsField } from '@/apps/korvel/components/catalog/GoodsField';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { stockText } from '@/apps/korvel/screens/inventory/stockWords';
import { sourceOf, useCashSources } from '@/apps/korvel/screens/purchasing/spending/PaymentFields';
import { readNumber, readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { recordReplenishment } from '@/apps/korvel/services/supplies/replenish';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';

interface ReplenishFormProps {
  scope: BranchScope;
  onClose: () => void;
}

/** The money is on a list already, or will be. */
const NOT_HERE = 'elsewhere';

const blank = {
  supply: undefined as InventoryRow | undefined,
  quantity: '',
  unitCost: '',
  supplier: '',
  reference: '',
  paid: NOT_HERE,
};

/** Takes in what somebody has brought from the market. */
export function ReplenishForm({ scope, onClose }: ReplenishFormProps) {
  const maySpend = useCan('expenses.manage');
  const sources = [{ key: NOT_HERE, label: 'Recorded elsewhere' }, ...useCashSources(scope).sources];
  const form = useForm({
    start: { ...blank, id: newUuid() },
    failedTitle: 'Replenishment not saved',
    check: ({ supply, quantity, unitCost }) => ({
      supply: supply ? undefined : 'Search for the ingredient, drink or consumable being received.',
      quantity: readNumber(quantity) > 0 ? undefined : 'Enter a quantity greater than zero.',
      unitCost: (readOptionalNumber(unitCost) ?? 0) >= 0 ? undefined : 'Unit cost cannot be negative.',
    }),
    async save({ id, supply, quantity, unitCost, supplier, reference, paid }) {
      if (!supply) return;
      const { cashSource: paidFrom, posUnitId } = sourceOf(paid);
      await recordReplenishment({
        ...scope,
        id,
        supply,
        quantity: readNumber(quantity),
        unitCost: readOptionalNumber(unitCost) ?? 0,
        supplierName: supplier.trim() || undefined,
        purchaseOrderReference: reference.trim() || undefined,
        ...(paid !== NOT_HERE && { paidFrom, posUnitId }),
      });
    },
    onSaved: onClose,
  });
  const { values, text } = form;
  const chosen = values.supply;
  const total = readNumber(values.quantity) * (readOptionalNumber(values.unitCost) ?? 0);
  return (
    <FormDialog title="Add Replenishment" saveLabel="Save replenishment" form={form} onClose={onClose}>
      <GoodsField<InventoryRow>
        label="Supply"
        placeholder="Search supplies"
        branch={scope}
        chosen={chosen}
        find={async (query, limit) =>
          (await inventoryRepository.page({ ...scope, kind: 'supplies', query }, { limit })).records
        }
        detailsOf={stockText}
        onChoose={(supply) => form.change({ supply })}
        error={form.errors.supply}
      />
      <View style={atoms.rowMd}>
        <View style={atoms.fill}>
          <TextField
            label="Quantity"
            inputMode="decimal"
            right={chosen ? <AppText muted>{chosen.unit}</AppText> : undefined}
            {...text('quantity')}
          />
        </View>
        <View style={atoms.fill}>
          <TextField
            label={chosen ? fillText('Cost per {unit}', { unit: chosen.unit }) : 'Unit cost'}
            inputMode="decimal"
            left={<AppText muted>₱</AppText>}
            {...text('unitCost')}
          />
        </View>
      </View>
      {total > 0 ? (
        <AppText style={atoms.bold}>{fillText('Total: {amount}', { amount: formatPeso(total) })}</AppText>
      ) : null}
      <TextField label="Supplier (optional)" {...text('supplier')} />
      <TextField label="Receipt or order number (optional)" {...text('reference')} />
      {maySpend ? (
        <AdaptiveOptionSelector
          label="Paid with"
          minWidth={0}
          options={sources}
          hint={values.paid === NOT_HERE ? undefined : 'It is listed with the expenses, too.'}
          {...form.selection('paid')}
        />
      ) : null}
    </FormDialog>
  );
}
