/*
 * Turns catalogue changes into entries of the audit trail. `createdRecord` and `updatedRecord`
 * describe a single change as a plain `NewChange`, with nothing stored yet; callers may also write
 * such a change by hand. `noteChanges` then drops edits that changed nothing, condenses large
 * batches, fills in the person and branch from the session and records the rest. It takes the
 * caller's `together`, so that the entries are written along with the change itself.
 */
import type {
  CatalogAction,
  CatalogCategory,
  CatalogProduct,
  CatalogVariant,
} from '@/apps/korvel/offline/catalog/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { inSlices } from '@/apps/korvel/offline/store/storeDatabase';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPrice } from '@/platform/values/money';
import { productIconKeyFromUri } from './productIcons';

/** Who makes a change, and where it comes from: "manual" unless given. */
export interface Attribution {
  createdBy?: string;
  source?: string;
}

/**
 * Lookups fall back to the raw field name where a label is absent, so a new compared field works
 * without an entry here but reads less well.
 */
const CATALOG_FIELD_LABELS: Readonly<Record<string, string>> = {
  name: 'Name',
  categoryId: 'Category',
  color: 'Color',
  dealerPrice: 'Dealer price',
  metersPerUnit: 'Meters per unit',
  sellingPrice: 'Selling price',
  wholesalePrice: 'Wholesale price',
  wholesaleMinQuantity: 'Wholesale minimum quantity',
  costPrice: 'Cost',
  purchasePackName: 'Purchase pack',
  purchasePackQuantity: 'Units per purchase pack',
  purchasePackCost: 'Purchase pack cost',
  purchaseUnitCost: 'Calculated unit cost',
  size: 'Size',
  unit: 'Unit',
  barcode: 'Barcode',
  sku: 'SKU',
  brand: 'Brand',
  description: 'Description',
  itemKind: 'Item type',
  inventoryPolicy: 'Inventory policy',
  status: 'Status',
  availability: 'Availability',
  photo: 'Photo',
  products: 'Products',
  variants: 'Variants',
  categories: 'Categories',
};

const pricedFields = [
  'name',
  'sellingPrice',
  'dealerPrice',
  'tracksMeters',
  'metersPerUnit',
  'wholesalePrice',
  'wholesaleMinQuantity',
  'costPrice',
  'purchasePackName',
  'purchasePackQuantity',
  'purchasePackCost',
  'purchaseUnitCost',
];

/**
 * Only these fields can make an update count. An edit of something else alone, such as the
 * sortOrder of a category, gives an empty list of changed fields, and `noteChanges` drops it.
 */
const comparedFields = {
  product: [
    ...pricedFields,
    'size',
    'color',
    'unit',
    'barcode',
    'sku',
    'brand',
    'description',
    'categoryId',
    'itemKind',
    'inventoryPolicy',
    'status',
    'availability',
    'photo',
  ],
  variant: [...pricedFields, 'barcode', 'sku', 'status', 'availability'],
  category: ['name', 'status', 'description'],
} as const;

/** Ids and the words of programs say nothing to people. */
const untold = new Set(['categoryId', 'description', 'photo', 'itemKind', 'inventoryPolicy', 'tracksMeters']);

/**
 * Numbers in these fields are quantities and print plainly; a number in any other field is
 * formatted as a price. A new numeric field that isn't money belongs here.
 */
const notPesos = new Set(['metersPerUnit', 'wholesaleMinQuantity', 'purchasePackQuantity']);

/**
 * Undefined, null and the empty string all become the same dash, so going from one to another is
 * no change. Zero is a number and is told as a price.
 */
function formatAuditValue(value: unknown, field?: string): string {
  if (value === undefined || value === null || value === '') return '—';
  if (typeof value !== 'number') return String(value);
  return field && notPesos.has(field) ? String(value) : formatPrice(value);
}

type Entity = { product: CatalogProduct; variant: CatalogVariant; category: CatalogCategory };

function fieldOf(record: Entity[keyof Entity], field: string): unknown {
  if (field !== 'photo') return record[field as keyof typeof record];
  // The picture itself is too long to be told.
  const { thumbnailUri, photoUpdatedAt } = record as CatalogProduct;
  // A picture is represented by its icon key or, if it has none, by the time it was updated.
  // Replacing one uploaded picture by another is noticed only when photoUpdatedAt differs.
  return thumbnailUri && (productIconKeyFromUri(thumbnailUri) ?? photoUpdatedAt);
}

interface NewChange {
  businessId: string;
  branchId: string;
  action: CatalogAction;
  /** "catalog": many records at once. */
  entityType: keyof Entity | 'catalog';
  entityId: string;
  entityName: string;
  previousValue?: string;
  newValue?: string;
  /** The change in one line, as the trail tells it. */
  said?: string;
  /** How many records it is about; absent: one. */
  count?: number;
  /**
   * An empty list makes `noteChanges` skip the entry unless its action ends in "_created".
   */
  changedFields: string[];
  createdBy?: string;
  source?: string;
}

export function createdRecord<Kind extends keyof Entity>(
  entityType: Kind,
  record: Entity[Kind],
  { createdBy, source }: Attribution,
): NewChange {
  const { businessId, branchId = '', id, name } = record;
  const about = { businessId, branchId, entityType, entityId: id, entityName: name, createdBy, source };
  // Categories are recognised by having no sellingPrice key at all. A product or variant must
  // carry the key, even with an undefined value, or it would be noted as a new category.
  if (!('sellingPrice' in record)) {
    return { ...about, action: 'category_created', newValue: name, changedFields: ['name'] };
  }
  const price = formatAuditValue(record.sellingPrice);
  const parts = [name, price, `cost ${formatAuditValue(record.costPrice)}`];
  if (record.unit) parts.push(record.unit);
  const changedFields = ['name', 'sellingPrice', 'costPrice', ...(record.unit ? ['unit'] : [])];
  const action = entityType === 'product' ? 'product_created' : 'variant_created';
  // The one-line form holds just the price, since `noteChanges` puts the name in front of it.
  return { ...about, action, newValue: parts.join(' · '), said: price, changedFields };
}

/**
 * Compares the two records by their formatted text, not by raw value, so a difference that
 * formatting hides is not noted. If only sellingPrice goes from 10 to 12, changedFields is
 * ["sellingPrice"] and both described values hold that one field.
 */
export function updatedRecord<Kind extends keyof Entity>(
  entityType: Kind,
  before: Entity[Kind],
  after: Entity[Kind],
  { createdBy, source }: Attribution,
): NewChange {
  const text = (record: Entity[Kind], field: string) => formatAuditValue(fieldOf(record, field), field);
  const changedFields = comparedFields[entityType].filter(
    (field) => text(before, field) !== text(after, field),
  );
  const describe = (record: Entity[Kind]) =>
    changedFields
      .map((field) => `${CATALOG_FIELD_LABELS[field] ?? field}: ${text(record, field)}`)
      .join(' · ');
  // Untold fields appear here by label alone, while previousValue and newValue still carry their
  // values. Renaming "Tea" to "Green tea" gives "Name: Tea → Green tea".
  const said = changedFields.map((field) => {
    const label = CATALOG_FIELD_LABELS[field] ?? field;
    return untold.has(field) ? label : `${label}: ${text(before, field)} → ${text(after, field)}`;
  });
  // Only the step into the archive counts as archiving; a later edit of an archived product is an
  // ordinary update. Categories have no archive action, so theirs is always noted as an update.
  const isArchived = after.status === 'archived' && before.status !== 'archived';
  return {
    businessId: after.businessId,
    branchId: after.branchId ?? '',
    action:
      entityType === 'category' || !isArchived
        ? (`${entityType}_updated` as const)
        : (`${entityType as 'product' | 'variant'}_archived` as const),
    entityType,
    entityId: after.id,
    entityName: after.name,
    previousValue: describe(before),
    newValue: describe(after),
    said: said.join(' · '),
    changedFields,
    createdBy,
    source,
  };
}

/**
 * Typed by every `CatalogAction`, so a new action does not compile until it has a title.
 */
const TITLES: Readonly<Record<CatalogAction, string>> = {
  category_created: 'Category Added',
  category_updated: 'Category Edited',
  category_default_applied: 'General Category Applied',
  product_created: 'Product Added',
  product_updated: 'Product Edited',
  product_archived: 'Product Archived',
  variant_created: 'Variant Added',
  variant_updated: 'Variant Edited',
  variant_archived: 'Variant Archived',
  catalog_deleted: 'Catalog Deleted',
};

/**
 * Twenty additions are still noted one by one; the twenty-first turns them all into one entry.
 */
const MOST_ADDED = 20;
/**
 * Up to this many edits keep an entry each, with their values before and after.
 */
const MOST_EDITED = 300;
/**
 * Edits that go into one condensed entry, so 301 edits become seven entries: six of 50 and one of
 * 1.
 */
const TOLD_IN_ONE = 50;

/**
 * The ending of the action decides between the two ways of condensing, so a new kind of addition
 * must keep it.
 */
const isAddition = ({ action }: NewChange) => action.endsWith('_created');

/**
 * Action, entity id, person and source remain those of the first change. The texts are cleared
 * because they would describe that one record only, and count tells how many the entry stands for.
 */
const asOne = (first: NewChange, count: number): NewChange => ({
  ...first,
  entityType: 'catalog',
  entityName: fillText('{count} products', { count }),
  previousValue: undefined,
  newValue: undefined,
  said: undefined,
  count,
});

/**
 * Makes one entry of records that were added by the dozen: nobody looks for the day on which a single one of
 * them came.
 */
function additionsOf(changes: readonly NewChange[]): readonly NewChange[] {
  const [first] = changes;
  return first && changes.length > MOST_ADDED ? [asOne(first, changes.length)] : changes;
}

/** New prices of a whole shop are a few long entries: a till stands still while thousands are stored, and each is found by its name. */
function editsOf(changes: readonly NewChange[]): readonly NewChange[] {
  // Small batches pass unchanged. Larger ones are cut in their given order, and each slice becomes
  // one entry that lists the names with their changes and every changed field once.
  if (changes.length <= MOST_EDITED) return changes;
  return inSlices(changes, TOLD_IN_ONE).flatMap((some) =>
    some.slice(0, 1).map((first) => ({
      ...asOne(first, some.length),
      said: joined(...some.flatMap(({ entityName, said }) => [entityName, said])),
      changedFields: [...new Set(some.flatMap(({ changedFields }) => changedFields))],
    })),
  );
}

/**
 * Notes changes in the trail of the branch, together with the change that they are about: other devices read
 * there who has changed a price.
 */
export async function noteChanges(changes: readonly NewChange[], together: Together): Promise<void> {
  // Additions are kept whatever fields they list, but everything else, deletions included, needs
  // at least one changed field to be told.
  const edits = changes.filter((change) => !isAddition(change) && change.changedFields.length > 0);
  // Additions come before edits, whatever order the caller gave them in.
  const told = [...additionsOf(changes.filter(isAddition)), ...editsOf(edits)];
  if (told.length === 0) return;
  // The session is read only once there is something to record. It supplies the branch and the
  // person where the change names none.
  const session = await getKorvelSession();
  // What is left in `change`, such as businessId, entityId and changedFields, passes through as it
  // is. The actor gets the first name from the session only if the session's user made the change;
  // for another person only the id is recorded, as their name isn't known here.
  await mutationAuditService.recordNew(
    told.map(
      ({ action, entityName, previousValue, newValue, said, count, createdBy, source, ...change }) => ({
        ...change,
        // Goods that all branches sell were changed in this one.
        branchId: change.branchId || session?.branchId || '',
        eventType: `catalog.${action}`,
        module: 'Products',
        action,
        summary: TITLES[action],
        about: joined(entityName, said),
        relatedRoute: '/korvel/products',
        actor: {
          id: createdBy ?? session?.userId,
          name: !createdBy || createdBy === session?.userId ? session?.firstName : undefined,
        },
        source: 'local_offline',
        before: previousValue && { value: previousValue },
        after: { name: entityName, value: newValue, source, count },
      }),
    ),
    together,
  );
}
