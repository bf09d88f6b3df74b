import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { isFoodService } from './orderTypes';
import { sellsServices } from './posCatalog';

export interface TillWords {
  emptyShelf: string;
  addFirst: string;
  pickUsual: string;
  noteLabel: string;
  notePlaceholder: string;
  /** The button for what else can be added to a sale. */
  more: string;
}

const SHOP: TillWords = {
  emptyShelf: 'No products yet.',
  addFirst: 'Add your first product',
  pickUsual: 'Pick from common products',
  noteLabel: 'Item note',
  notePlaceholder: 'e.g. color, size, case number',
  more: '+ Customer, delivery or note',
};

/** Says how a sale begins, in a cart that is still empty. */
export function emptyCartOf(vertical: BusinessVerticalId): string {
  const { itemSingular } = editionOf(vertical);
  return `Tap ${/^[aeiou]/.test(itemSingular) ? 'an' : 'a'} ${itemSingular} to start.`;
}

/** The till speaks as its trade does. */
export function tillWordsOf(vertical: BusinessVerticalId): TillWords {
  if (isFoodService(vertical)) {
    return {
      emptyShelf: 'The menu is empty',
      addFirst: 'Add your first dish',
      pickUsual: 'Pick from common dishes',
      noteLabel: 'Kitchen note',
      notePlaceholder: 'e.g. no onions, sauce on the side',
      more: SHOP.more,
    };
  }
  if (!sellsServices(vertical)) return SHOP;
  return {
    emptyShelf: 'No services or products yet',
    addFirst: 'Add your first service',
    pickUsual: 'Pick from common services',
    noteLabel: editionOf(vertical).noteOfService ?? 'Service note',
    notePlaceholder: 'Request or note for this service',
    more: editionOf(vertical).hasPatients ? '+ Patient, home visit or note' : SHOP.more,
  };
}
