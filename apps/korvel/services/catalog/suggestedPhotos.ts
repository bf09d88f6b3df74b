import { getProductPhotoManagerTab, products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { request } from '@/platform/cloud/http';
import { updateProduct } from './goodsWrites';
import { materializeProductPhotoSet } from './productPhotos';

// Photos of well-known goods, which the web app's own host may hand out by their barcodes.

const TIMEOUT_MS = 10_000;
/** A host that has none of the first ones has none at all. */
const PATIENCE = 5;

function suggestedPhotoAddress(barcode: string): string | undefined {
  const code = barcode.trim();
  const { webAppBaseUrl } = buildSettings;
  return code && webAppBaseUrl
    ? `${webAppBaseUrl}/suggested-products/${encodeURIComponent(code)}.jpg`
    : undefined;
}

/** Nothing where there is no photo; fails without a network. A page that says "not found" must not stay as one. */
async function materializeSuggestedPhoto(barcode: string) {
  const uri = suggestedPhotoAddress(barcode);
  if (!uri) return undefined;
  const { ok, headers } = await request(uri, { timeoutMs: TIMEOUT_MS });
  const mimeType = headers.get('content-type') ?? '';
  if (!ok || !mimeType.startsWith('image/')) return undefined;
  return materializeProductPhotoSet({ uri, mimeType }).catch(() => undefined);
}

/**
 * Puts photos in place of the icons that stand for them, one after the other, for as long as there is a
 * network.
 */
export async function giveSuggestedPhotos(
  { businessId, branchId }: BranchScope,
  productIds: readonly string[],
): Promise<void> {
  const scope = { businessId, branchId };
  let given = 0;
  for (const [index, id] of productIds.entries()) {
    if (given === 0 && index === PATIENCE) return;
    const barcode = (await products.get(scope, id))?.barcode;
    const photo = barcode && (await materializeSuggestedPhoto(barcode));
    const product = photo && (await products.get(scope, id));
    // Somebody may have chosen a picture meanwhile.
    if (!product || getProductPhotoManagerTab(product) !== 'missing') continue;
    await updateProduct(scope, id, {
      ...photo,
      photoStatus: 'approved',
      photoSource: 'starter_catalog',
      source: 'system',
    });
    given += 1;
  }
}
