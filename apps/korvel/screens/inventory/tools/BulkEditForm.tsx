import { useRef } from 'react';
import { BulkPricesLost } from '@/apps/korvel/components/catalog/editor/BulkPricesLost';
import { ChoiceField } from '@/apps/korvel/components/catalog/editor/ChoiceField';
import { FieldRow, RowField } from '@/apps/korvel/components/catalog/editor/EditorSection';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { categoryOptions } from '@/apps/korvel/components/catalog/productFilters';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { listLocalCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { StockAlertMode } from '@/apps/korvel/offline/inventory/stockAlertRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { categoryService } from '@/apps/korvel/services/catalog/categoryService';
import { readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { bulkUpdateProducts } from '@/apps/korvel/services/inventory/bulkUpdateProducts';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';

const blank = {
  setQuantity: '',
  addQuantity: '',
  sellingPrice: '',
  costPrice: '',
  unit: '',
  categoryId: '',
  alertMode: 'fixed_quantity' as StockAlertMode,
  alertValue: '',
};
type Values = typeof blank;

const alertModes = [
  { key: 'fixed_quantity', label: 'Quantity' },
  { key: 'percentage', label: 'Percentage' },
] as const;

const amounts = ['setQuantity', 'addQuantity', 'sellingPrice', 'costPrice', 'alertValue'] as const;

function check(values: Values): FormErrors<Values> {
  const errors: FormErrors<Values> = {};
  for (const name of amounts) {
    const typed = readOptionalNumber(values[name]);
    if (typed !== undefined && !(typed >= 0)) errors[name] = 'Enter a quantity of 0 or more.';
  }
  if (values.alertMode === 'percentage' && (readOptionalNumber(values.alertValue) ?? 0) > 100) {
    errors.alertValue = 'Enter a percentage from 0 to 100.';
  }
  return errors;
}

export interface BulkEditFormProps {
  scope: BranchScope;
  ids: readonly string[];
  /** The fields of stock: services have none. */
  hasStock: boolean;
  /** The items are those of a menu: only some are counted. */
  isMenu?: boolean;
  onClose: () => void;
  /** Called with how many there were. */
  onSaved: (count: number) => void;
}

/** Sets what is typed for all selected items; what is left empty stays as it is with each. */
export function BulkEditForm({ scope, ids, hasStock, isMenu = false, onClose, onSaved }: BulkEditFormProps) {
  const { value: categories = [] } = useLoaded({
    of: scope,
    domains: ['products'],
    load: () => listLocalCategories(scope),
  });
  const count = useRef(0);
  const form = useForm<Values>({
    start: blank,
    check,
    async save(values) {
      const alertValue = readOptionalNumber(values.alertValue);
      count.current = await bulkUpdateProducts(scope, ids, {
        setQuantity: readOptionalNumber(values.setQuantity),
        addQuantity: readOptionalNumber(values.addQuantity),
        sellingPrice: readOptionalNumber(values.sellingPrice),
        costPrice: readOptionalNumber(values.costPrice),
        unit: values.unit.trim() || undefined,
        categoryId: values.categoryId || undefined,
        alert: alertValue === undefined ? undefined : { mode: values.alertMode, value: alertValue },
        isMenu,
      });
    },
    failedTitle: 'Bulk update failed',
    onSaved: () => onSaved(count.current),
  });
  const amount = (name: (typeof amounts)[number], label: string) => (
    <RowField>
      <TextField label={label} placeholder="No change" inputMode="decimal" {...form.text(name)} />
    </RowField>
  );
  return (
    <KeyboardSafeFormModal
      visible
      title="Change selected products"
      subtitle={fillText('Selected: {count}', { count: ids.length })}
      preferredHeight="content"
      onClose={() => form.leave(onClose)}
      footer={
        <KitButton
          label="Save Updates"
          busy={form.isSaving}
          disabled={!form.isChanged}
          onPress={form.submit}
        />
      }
    >
      {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      {hasStock ? (
        <FieldRow>
          {amount('setQuantity', 'Set stock to')}
          {amount('addQuantity', 'Add to stock')}
        </FieldRow>
      ) : null}
      {isMenu ? (
        <AppText muted variant="caption">
          Stock is set only for dishes that are a “Direct stock item”.
        </AppText>
      ) : null}
      <FieldRow>
        {amount('sellingPrice', hasStock && !isMenu ? 'Retail Price' : 'Price')}
        {amount('costPrice', 'Cost')}
      </FieldRow>
      <FieldRow>
        <RowField>
          <TextField label="Unit" placeholder="No change" {...form.text('unit')} />
        </RowField>
        <RowField share={2}>
          <ChoiceField
            label="Category"
            placeholder="No change"
            options={categoryOptions(categories)}
            value={form.values.categoryId}
            onChange={(categoryId) => form.change({ categoryId })}
            onCreate={(name) =>
              void categoryService
                .create({ ...scope, name })
                .then(({ id }) => form.change({ categoryId: id }), sayFailure('The category was not saved'))
            }
          />
        </RowField>
      </FieldRow>
      {form.values.unit.trim() && !isMenu ? (
        <>
          <AppText role="status">
            {fillText(
              'Stock, cost and prices go along where the app knows how many {unit} one is. What you type here is for one {unit}.',
              { unit: form.values.unit.trim() },
            )}
          </AppText>
          <BulkPricesLost scope={scope} itemIds={ids} unit={form.values.unit.trim()} />
        </>
      ) : null}
      {hasStock ? (
        <>
          <AppText style={atoms.semibold}>Low-stock alert</AppText>
          <SegmentedChoice
            name="Low-stock alert"
            choices={alertModes}
            chosen={form.values.alertMode}
            onChoose={(alertMode) => form.change({ alertMode })}
          />
          <FieldRow>
            {amount(
              'alertValue',
              form.values.alertMode === 'percentage'
                ? 'Alert at this part of the highest stock'
                : 'Alert at this stock or below',
            )}
          </FieldRow>
        </>
      ) : null}
    </KeyboardSafeFormModal>
  );
}
