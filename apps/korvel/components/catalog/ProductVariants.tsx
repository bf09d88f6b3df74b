import Plus from 'lucide-react-native/icons/plus';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import { formatPrice } from '@/platform/values/money';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { colors, spacing } from '@/ui/tokens';
import { EditorSection } from './editor/EditorSection';
import { VariantFormModal } from './VariantFormModal';

/** Sizes and kinds of a product, each with its own price. */
export function ProductVariants({ product, mayEdit }: { product: CatalogProduct; mayEdit: boolean }) {
  const { businessId, branchId, id: productId, unit } = product;
  const scope = { businessId, branchId };
  const [opened, setOpened] = useState<{ id?: string }>();
  const { value: known = [] } = useLoaded({
    of: productId,
    domains: ['products'],
    load: () =>
      variants.find(scope, {
        where: 'product_id = ?',
        params: [productId],
        order: "status <> 'active', name_form, id",
      }),
  });

  return (
    <View style={styles.place}>
      <EditorSection
        // Opens by itself once it is known that there are some.
        key={known.length > 0 ? 'some' : 'none'}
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
            right={formatPrice(variant.sellingPrice)}
            chip={variant.status === 'active' ? undefined : <KitStatusChip label="Archived" tone="warning" />}
            onPress={mayEdit ? () => setOpened({ id: variant.id }) : undefined}
          />
        ))}
        {mayEdit ? (
          <KitButton
            compact
            tone="secondary"
            label="Add variant"
            icon={<Plus size={16} color={colors.brand} />}
            onPress={() => setOpened({})}
            style={styles.add}
          />
        ) : null}
      </EditorSection>
      {opened ? (
        <VariantFormModal
          key={opened.id ?? 'new'}
          scope={scope}
          productId={productId}
          variantId={opened.id}
          onClose={() => setOpened(undefined)}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  place: { marginTop: spacing.md },
  add: { alignSelf: 'flex-start' },
});
