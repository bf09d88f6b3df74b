import Plus from 'lucide-react-native/icons/plus';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct, CatalogVariant } from '@/apps/korvel/offline/catalog/records';
import { variantService } from '@/apps/korvel/services/catalog/productService';
import { readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { EditorSection, FieldRow, RowField } from './editor/EditorSection';

const blank = { name: '', sellingPrice: '', costPrice: '', barcode: '', sku: '' };
type Typed = typeof blank;

const typedOf = ({ name, sellingPrice, costPrice, barcode = '', sku = '' }: CatalogVariant): Typed => ({
  name,
  sellingPrice: String(sellingPrice),
  costPrice: costPrice === undefined ? '' : String(costPrice),
  barcode,
  sku,
});

const isAmount = (value: number | undefined) => value === undefined || value >= 0;

function faultOf({ name, sellingPrice, costPrice }: Typed): string | undefined {
  if (!name.trim()) return 'Enter a variant name like 1.5L, Large, or Blue.';
  if (!sellingPrice.trim() || !isAmount(readOptionalNumber(sellingPrice))) {
    return 'Enter a selling price for this variant.';
  }
  return isAmount(readOptionalNumber(costPrice)) ? undefined : 'Enter a valid cost or leave it blank.';
}

/** Sizes and kinds of a product, each with its own price. */
export function ProductVariants({ product, mayEdit }: { product: CatalogProduct; mayEdit: boolean }) {
  const { businessId, branchId, id: productId, unit } = product;
  const scope = { businessId, branchId };
  const [edited, setEdited] = useState<{ id?: string; typed: Typed }>();
  const [fault, setFault] = useState<string>();
  const { action, act } = useAction<'save' | 'archive'>();
  const { value: known = [] } = useLoaded({
    of: productId,
    domains: ['products'],
    load: () =>
      variants.find(scope, {
        where: "product_id = ? AND status = 'active'",
        params: [productId],
        order: 'name_form, id',
      }),
  });

  const attempt = (name: 'save' | 'archive', work: () => Promise<unknown>) =>
    act(name, async () => {
      try {
        await work();
        setEdited(undefined);
      } catch (error) {
        setFault(sanitizeError(error));
      }
    });

  function open(variant?: CatalogVariant) {
    setFault(undefined);
    setEdited({ id: variant?.id, typed: variant ? typedOf(variant) : blank });
  }

  function save() {
    if (!edited) return;
    const { id, typed } = edited;
    const found = faultOf(typed);
    setFault(found);
    if (found) return;
    const fields = {
      name: typed.name,
      sellingPrice: readOptionalNumber(typed.sellingPrice) ?? 0,
      costPrice: readOptionalNumber(typed.costPrice),
      barcode: typed.barcode.trim() || undefined,
      sku: typed.sku.trim() || undefined,
    };
    void attempt('save', () =>
      id
        ? variantService.update(scope, id, fields)
        : variantService.create({ ...scope, productId, ...fields }),
    );
  }

  const field = (name: keyof Typed, label: string, props = {}) => (
    <RowField>
      <TextField
        label={label}
        value={edited?.typed[name] ?? ''}
        onChangeText={(text) => setEdited((now) => now && { ...now, typed: { ...now.typed, [name]: text } })}
        {...props}
      />
    </RowField>
  );

  return (
    <View style={styles.place}>
      <EditorSection
        title="Sizes and variants"
        description="Each with its own price"
        opensFirst={known.length > 0}
      >
        {known.map((variant) => (
          <KitListRow
            key={variant.id}
            translate={false}
            title={`${product.name} ${variant.name}`}
            subtitle={variant.barcode ?? variant.sku ?? unit}
            right={formatPeso(variant.sellingPrice)}
            onPress={mayEdit ? () => open(variant) : undefined}
          />
        ))}
        {edited ? (
          <View style={styles.form}>
            <FieldRow>
              {field('name', 'Variant', { placeholder: '1.5L, Large, Blue', autoFocus: true })}
              {field('sellingPrice', 'Retail Price', { placeholder: '0.00', inputMode: 'decimal' })}
              {field('costPrice', 'Cost', { placeholder: 'Optional', inputMode: 'decimal' })}
              {field('barcode', 'Barcode', { placeholder: 'Optional', inputMode: 'numeric' })}
              {field('sku', 'SKU', { placeholder: 'Optional', autoCapitalize: 'characters' })}
            </FieldRow>
            {fault ? (
              <AppText aria-live="polite" style={styles.fault}>
                {fault}
              </AppText>
            ) : null}
            <View style={styles.buttons}>
              <KitButton compact label="Save variant" busy={action === 'save'} onPress={save} />
              {edited.id ? (
                <KitButton
                  compact
                  tone="quiet"
                  label="Archive"
                  busy={action === 'archive'}
                  onPress={() =>
                    void attempt('archive', async () => edited.id && variantService.archive(scope, edited.id))
                  }
                />
              ) : null}
              <KitButton compact tone="quiet" label="Cancel" onPress={() => setEdited(undefined)} />
            </View>
          </View>
        ) : mayEdit ? (
          <KitButton
            compact
            tone="secondary"
            label="Add variant"
            icon={<Plus size={16} color={colors.brand} />}
            onPress={() => open()}
            style={styles.add}
          />
        ) : null}
      </EditorSection>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { marginTop: spacing.md },
  form: {
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.surfaceSubtle,
  },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  fault: { color: colors.danger, fontSize: 12, lineHeight: 16 },
  add: { alignSelf: 'flex-start' },
});
