import type { Form } from '@/apps/korvel/components/forms/useForm';
import { ExpiryField } from '@/apps/korvel/components/inventory/ExpiryField';
import type { ProductEditorValue } from '@/apps/korvel/services/catalog/productEditorValue';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { FieldRow, RowField } from './EditorSection';
import { SegmentedChoice } from './SegmentedChoice';

const alertModes = [
  { key: 'fixed_quantity', label: 'Fixed Qty' },
  { key: 'percentage', label: 'Percentage' },
] as const;

interface StockFieldsProps {
  form: Form<ProductEditorValue>;
  showExpiry: boolean;
  disabled: boolean;
}

/** Asks from which stock on a product counts as low, and when it expires. */
export function StockFields({ form, showExpiry, disabled }: StockFieldsProps) {
  const { values, change, text } = form;
  const isPercentage = values.lowStockAlertMode === 'percentage';
  return (
    <>
      <SegmentedChoice
        name="Low-stock alert"
        choices={alertModes}
        chosen={values.lowStockAlertMode}
        onChoose={(lowStockAlertMode) => change({ lowStockAlertMode })}
        disabled={disabled}
      />
      <FieldRow>
        <RowField>
          <TextField
            label={isPercentage ? 'Alert Percentage' : 'Alert Quantity'}
            placeholder={isPercentage ? '20' : '10'}
            inputMode="decimal"
            disabled={disabled}
            {...text('lowStockAlertValue')}
          />
        </RowField>
        {showExpiry ? (
          <RowField>
            <ExpiryField
              label="Expiry"
              placeholder="Date or label"
              disabled={disabled}
              {...text('expiryDate')}
            />
          </RowField>
        ) : null}
      </FieldRow>
      {showExpiry ? (
        <AppText muted variant="caption">
          Items expiring in 10 days or less automatically appear in the red Expiring view.
        </AppText>
      ) : null}
    </>
  );
}
