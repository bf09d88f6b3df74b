import Plus from 'lucide-react-native/icons/plus';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct, CatalogVariant } from '@/apps/korvel/offline/catalog/records';
import { tierRowsOf, type WholesaleTierRow } from '@/apps/korvel/services/catalog/productEditorValue';
import { variantService } from '@/apps/korvel/services/catalog/productService';
import { readOptionalNumber, readWholesale } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { sanitizeError, UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { EditorSection, FieldRow, RowField } from './editor/EditorSection';
import { WholesaleTierFields } from './WholesaleTierFields';

const blank = {
  name: '',
  sellingPrice: '',
  costPrice: '',
  dealerPrice: '',
  barcode: '',
  sku: '',
  wholesaleTiers: [] as WholesaleTierRow[],
};
type Typed = typeof blank;
type TypedText = Exclude<keyof Typed, 'wholesaleTiers'>;

const textOf = (value: number | undefined) => (value === undefined ? '' : String(value));

const typedOf = (variant: CatalogVariant, unit: string): Typed => ({
  name: variant.name,
  sellingPrice: String(variant.sellingPrice),
  costPrice: textOf(variant.costPrice),
  dealerPrice: textOf(variant.dealerPrice),
  barcode: variant.barcode ?? '',
  sku: variant.sku ?? '',
  wholesaleTiers: tierRowsOf(variant, unit),
});

const isAmount = (value: number | undefined) => value === undefined || value >= 0;

/** What was typed as it is stored; fails with the sentence for the user. */
function readVariant(typed: Typed, unit: string) {
  const { name, barcode, sku } = typed;
  const refuse = (message: string) => {
    throw new UserActionError(message);
  };
  const [sellingPrice, costPrice, dealerPrice] = [typed.sellingPrice, typed.costPrice, typed.dealerPrice].map(
    readOptionalNumber,
  );
  if (!name.trim()) refuse('Enter a variant name like 1.5L, Large, or Blue.');
  if (sellingPrice === undefined || !isAmount(sellingPrice)) {
    return refuse('Enter a selling price for this variant.');
  }
  if (!isAmount(costPrice)) refuse('Enter a valid cost or leave it blank.');
  if (!isAmount(dealerPrice)) refuse('Enter a valid dealer price or leave it blank.');
  return {
    name,
    sellingPrice,
    costPrice,
    dealerPrice,
    ...readWholesale(typed.wholesaleTiers, unit),
    barcode: barcode.trim() || undefined,
    sku: sku.trim() || undefined,
  };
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
    setEdited({ id: variant?.id, typed: variant ? typedOf(variant, unit) : blank });
  }

  function save() {
    if (!edited) return;
    const { id, typed } = edited;
    setFault(undefined);
    void attempt('save', async () => {
      const fields = readVariant(typed, unit);
      await (id
        ? variantService.update(scope, id, fields)
        : variantService.create({ ...scope, productId, ...fields }));
    });
  }

  const type = (change: Partial<Typed>) =>
    setEdited((now) => now && { ...now, typed: { ...now.typed, ...change } });
  const field = (name: TypedText, label: string, props = {}) => (
    <RowField>
      <TextField
        label={label}
        value={edited?.typed[name] ?? ''}
        onChangeText={(text) => type({ [name]: text })}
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
              {field('sellingPrice', product.itemKind === 'service' ? 'Price' : 'Retail Price', {
                placeholder: '0.00',
                inputMode: 'decimal',
              })}
              {field('costPrice', 'Cost', { placeholder: 'Optional', inputMode: 'decimal' })}
              {field('barcode', 'Barcode', { placeholder: 'Optional', inputMode: 'numeric' })}
              {field('sku', 'SKU', { placeholder: 'Optional', autoCapitalize: 'characters' })}
              {field('dealerPrice', 'Dealer Price', { placeholder: 'Optional', inputMode: 'decimal' })}
            </FieldRow>
            <WholesaleTierFields
              rows={edited.typed.wholesaleTiers}
              onChange={(wholesaleTiers) => type({ wholesaleTiers })}
              unit={unit}
            />
            {fault ? (
              <AppText aria-live="polite" style={styles.fault}>
                {fault}
              </AppText>
            ) : null}
            <View style={atoms.wrap}>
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
  fault: { color: colors.danger, fontSize: 12, lineHeight: 16 },
  add: { alignSelf: 'flex-start' },
});
