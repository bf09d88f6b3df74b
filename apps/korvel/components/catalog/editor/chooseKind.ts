import {
  blankProduct,
  countedGoods,
  doneWork,
  madeToOrder,
  type ProductEditorValue,
} from '@/apps/korvel/services/catalog/productEditorValue';

/** What an item can be. "none": work that is done for somebody; "ordered": it is bought once somebody wants it. */
export type ItemChoice = 'direct' | 'none' | 'optional_consumables' | 'recipe' | 'ordered';

type Kind = Pick<ProductEditorValue, 'itemKind' | 'inventoryPolicy'>;

/** What an item was before it became another: somebody may have touched a kind by mistake. */
export interface KindsBefore {
  kinds: Partial<Record<ItemChoice, Kind>>;
  units: { work?: string; goods?: string };
  hidden: Partial<ProductEditorValue>;
}

export const noKindBefore: KindsBefore = { kinds: {}, units: {}, hidden: {} };

/** The fields that only counted goods show. What was left in them would be saved unseen, or refused. */
const UNCOUNTED = {
  openingStock: '',
  expiryDate: '',
  tracksMeters: false,
  metersPerUnit: '',
  purchasePackName: '',
  purchasePackQuantity: '',
  purchasePackCost: '',
};
const NOT_IN_BULK = { dealerPrice: '', wholesaleTiers: [] };

const usualKinds: Readonly<Record<ItemChoice, Kind>> = {
  direct: countedGoods,
  none: { itemKind: 'service', inventoryPolicy: 'none' },
  optional_consumables: { itemKind: 'stock_item', inventoryPolicy: 'optional_consumables' },
  recipe: madeToOrder,
  ordered: { itemKind: 'stock_item', inventoryPolicy: 'none' },
};

/** Answers what changes once an item is something else. Whoever goes back finds all as it was. */
export function chooseKind(
  values: ProductEditorValue,
  [from, to]: readonly [ItemChoice, ItemChoice],
  before: KindsBefore,
): { change: Partial<ProductEditorValue>; before: KindsBefore } {
  const { itemKind, inventoryPolicy, unit } = values;
  const kinds = { ...before.kinds, [from]: { itemKind, inventoryPolicy } };
  const units = { ...before.units, [from === 'none' ? 'work' : 'goods']: unit };
  const emptied: Partial<ProductEditorValue> = {
    ...(to !== 'direct' && to !== 'optional_consumables' && UNCOUNTED),
    ...(to === 'recipe' && NOT_IN_BULK),
  };
  const now = Object.entries(values).filter(([field]) => field in emptied);
  const held = Object.entries({ ...Object.fromEntries(now), ...before.hidden });
  const next =
    to === 'none'
      ? (units.work ?? doneWork.unit)
      : (units.goods ?? (unit === doneWork.unit ? blankProduct.unit : unit));
  return {
    change: {
      ...Object.fromEntries(held.filter(([field]) => !(field in emptied))),
      ...emptied,
      ...(kinds[to] ?? usualKinds[to]),
      unit: next,
      // A count in one unit says nothing in another.
      ...(next !== unit && { countedStock: '' }),
    },
    before: { kinds, units, hidden: Object.fromEntries(held.filter(([field]) => field in emptied)) },
  };
}
