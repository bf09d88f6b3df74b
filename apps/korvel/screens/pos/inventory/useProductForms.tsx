import { lazy, Suspense, useState, useSyncExternalStore } from 'react';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { RetailProductDraft } from '@/apps/korvel/services/catalog/productEditorValue';
import { findPosProduct, type PosProductShell } from '@/apps/korvel/services/pos/posCatalog';
import { getDeviceModeSync, subscribeDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';

/** Seldom needed, and the till opens sooner without them. */
const RetailProductFormModal = lazy(async () => ({
  default: (await import('@/apps/korvel/components/catalog/RetailProductFormModal')).RetailProductFormModal,
}));
const VariantFormModal = lazy(async () => ({
  default: (await import('@/apps/korvel/components/catalog/VariantFormModal')).VariantFormModal,
}));
const ServiceConsumablesModal = lazy(async () => ({
  default: (await import('@/apps/korvel/screens/inventory/tools/ServiceConsumablesModal'))
    .ServiceConsumablesModal,
}));
const QuickItemEdit = lazy(() => import('./QuickItemEdit'));

interface ProductToSell {
  productId?: string;
  draft?: RetailProductDraft;
  /** Goes into the cart once it is saved. */
  sells: boolean;
}

interface ProductFormsOptions {
  scope: BranchScope;
  /** The branch's dishes have a page of their own, which knows their sizes and recipes. */
  hasMenu: boolean;
  /** Called when a product can be sold now. */
  onSell: (product: PosProductShell) => void;
  /** A product has this barcode now. */
  onCoded: (barcode: string) => void;
}

/** Adds what the counter misses, and mends what lacks a price, without leaving the sale. */
export function useProductForms({ scope, hasMenu, onSell, onCoded }: ProductFormsOptions) {
  // A waiter's phone sells from the menu: who changes it does so at the till.
  const isTill = useSyncExternalStore(subscribeDeviceMode, getDeviceModeSync) !== 'order_taker';
  const mayAdd = useCan('products.create') && isTill;
  const mayEdit = useCan('products.edit') && isTill;
  const [form, setForm] = useState<ProductToSell>();
  /** The service whose supplies are said. */
  const [supplied, setSupplied] = useState<CatalogProduct>();
  const [edited, setEdited] = useState<{ item: PosProductShell; needsPrice: boolean }>();

  function openAll({ productId, itemKind }: PosProductShell, sells: boolean) {
    setEdited(undefined);
    if (itemKind === 'menu_item' && hasMenu) {
      void pushRoute(`/korvel/menu?editProductId=${productId}&returnTo=pos`);
    } else setForm({ productId, sells });
  }
  /** On a page of its own, which leads back to the shelf: an empty form over it would look as if nothing had been added. */
  function pickGoods() {
    setForm(undefined);
    void pushRoute('/korvel/products?fillsTill=1');
  }
  async function sell(productId: string, variantId?: string) {
    const product = await findPosProduct(scope, productId, variantId);
    if (product) onSell(product);
  }

  return {
    isOpen: form !== undefined || edited !== undefined || supplied !== undefined,
    /** Absent for those who may not. */
    add: mayAdd ? (draft?: RetailProductDraft, sells = false) => setForm({ draft, sells }) : undefined,
    edit: mayEdit
      ? (item: PosProductShell, needsPrice = false) => setEdited({ item, needsPrice })
      : undefined,
    element: (
      <Suspense>
        {edited?.item.variantId ? (
          <VariantFormModal
            scope={scope}
            productId={edited.item.productId}
            variantId={edited.item.variantId}
            needsPrice={edited.needsPrice}
            onOpenAll={() => openAll(edited.item, false)}
            onSaved={({ productId, id }) => edited.needsPrice && void sell(productId, id)}
            onClose={() => setEdited(undefined)}
          />
        ) : edited ? (
          <QuickItemEdit
            {...edited}
            scope={scope}
            onOpenAll={() => openAll(edited.item, edited.needsPrice)}
            onSaved={() => edited.needsPrice && void sell(edited.item.productId)}
            onClose={() => setEdited(undefined)}
          />
        ) : null}
        {form ? (
          <RetailProductFormModal
            scope={scope}
            productId={form.productId}
            draft={form.draft}
            onPickGoods={form.draft ? undefined : pickGoods}
            // A customer waits for what is sold right away.
            onSupplies={form.sells ? undefined : setSupplied}
            onClose={() => setForm(undefined)}
            onSaved={({ id }) => {
              if (form.draft?.barcode) onCoded(form.draft.barcode);
              if (form.sells) void sell(id);
            }}
          />
        ) : null}
        {supplied ? (
          <ServiceConsumablesModal
            service={{ ...supplied, productId: supplied.id }}
            onClose={() => setSupplied(undefined)}
          />
        ) : null}
      </Suspense>
    ),
  };
}
