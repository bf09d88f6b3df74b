import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { KitchenStep, Order } from '@/apps/korvel/offline/orders/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';

const STEPS: readonly KitchenStep[] = ['preparing', 'queued', 'ready', 'preparing', 'picked_up', 'queued'];
const ALLERGY = 'May allergy sa mani: hiwalay na kawali at sariwang mantika, pakiusap';
const NOTES = ['Huwag masyadong matamis', undefined, 'Extra hot', undefined, undefined];

/** Orders that came in over the last half hour, for a kitchen's wall and the guests' board. */
export async function cookSome(
  { businessId, branchId }: BranchScope,
  vertical: BusinessVerticalId,
  goods: readonly CatalogItem[],
  count: number,
): Promise<void> {
  const dishes = goods.filter(({ itemKind }) => itemKind === 'menu_item');
  if (!isFoodService(vertical) || dishes.length === 0) return;
  const made = Array.from({ length: count }, (_, index): Order => {
    const at = new Date(Date.now() - ((count - index) * 34 * 60_000) / count).toISOString();
    const id = `look-order-${index}`;
    const item = (name: string, seq: number) => ({ id: `${id}-${name}`, seq, at, deviceId: 'look-till' });
    const step = STEPS[index % STEPS.length] ?? 'queued';
    const lines = Array.from({ length: 1 + ((index * 7) % 4) }, (_, place) => {
      const { productId, name } = dishes[(index * 3 + place) % dishes.length] as CatalogItem;
      return {
        ...item(`line${place}`, place + 1),
        catalogItemId: productId,
        productId,
        name,
        unitPrice: 100,
        quantity: 1 + ((index + place) % 3),
        inventoryPolicy: 'none' as const,
        station: place % 2 ? 'bar' : 'kitchen',
        note: NOTES[(index + place) % NOTES.length],
      };
    });
    const lineIds = lines.map((line) => line.id);
    const isVoided = index === 2;
    // A second round, and what a guest says when the order is on the fire already.
    const isLater = index % 6 === 5 && lines.length > 1;
    const isNoted = index % 7 === 3;
    const orderType = (['dine_in', 'take_out', 'delivery'] as const)[index % 3];
    const tableLabel = orderType === 'dine_in' ? `Table ${1 + index}` : undefined;
    const note = index % 5 === 1 ? 'May allergy sa mani.' : undefined;
    return {
      id,
      businessId,
      branchId,
      vertical,
      kind: 'bill',
      resetEpoch: 0,
      deviceId: 'look-till',
      number: `ORD-${String(2118 + index).padStart(6, '0')}-1226`,
      createdAt: at,
      updatedAt: '',
      lines,
      sends: isLater
        ? [
            { ...item('send', 12), kind: 'send', lineIds: lineIds.slice(0, -1) },
            { ...item('later', 14), kind: 'send', lineIds: lineIds.slice(-1) },
          ]
        : [{ ...item('send', 12), kind: 'send', lineIds }],
      changes: [
        { ...item('details', 11), set: { orderType, tableLabel, guestCount: 2, note, cashierName: 'Nena' } },
        { ...item('step', 13), of: lineIds, set: { kitchen: step } },
        ...(isNoted ? [{ ...item('noted', 15), of: lineIds.slice(0, 1), set: { note: ALLERGY } }] : []),
        ...(isVoided ? [{ ...item('void', 14), of: lineIds, set: { cancelled: true as const } }] : []),
      ],
      payments: [],
      releases: [],
      turns: [],
      receipts: [],
    };
  });
  await orders.save(made);
}
