import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { isFoodService } from './orderTypes';
import { sellsServices } from './posCatalog';

export interface TillWords {
  emptyCart: string;
  emptyShelf: string;
  addFirst: string;
  pickUsual: string;
  noteLabel: string;
  notePlaceholder: string;
  /** The button for what else can be added to a sale. */
  more: string;
}

const SHOP: TillWords = {
  emptyCart: 'Tap a product or scan its barcode.',
  emptyShelf: 'No products yet',
  addFirst: 'Add your first product',
  pickUsual: 'Pick from common products',
  noteLabel: 'Item note',
  notePlaceholder: 'For the receipt',
  more: '+ Customer, delivery or note',
};

/** The till speaks as its trade does. */
export function tillWordsOf(vertical: BusinessVerticalId): TillWords {
  if (isFoodService(vertical)) {
    return {
      emptyCart: 'Tap a dish to start.',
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
    emptyCart: 'Tap a service or a product.',
    emptyShelf: 'No services or products yet',
    addFirst: 'Add your first service',
    pickUsual: 'Pick from common services',
    noteLabel: editionOf(vertical).noteOfService ?? 'Service note',
    notePlaceholder: 'Request or note for this service',
    more: editionOf(vertical).hasPatients ? '+ Patient, home visit or note' : SHOP.more,
  };
}
