import { catalogChanges } from '@/apps/korvel/offline/catalog/catalogKinds';
import type {
  CatalogAuditRecord,
  CatalogCategory,
  CatalogProduct,
  CatalogVariant,
} from '@/apps/korvel/offline/catalog/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { newUuid } from '@/platform/values/newUuid';
import { productIconKeyFromUri } from './productIcons';

/** Who makes a change, and where it comes from: "manual" unless given. */
export interface Attribution {
  createdBy?: string;
  source?: string;
}

const CATALOG_FIELD_LABELS: Readonly<Record<string, string>> = {
  name: 'Name',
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

const notPesos = new Set(['metersPerUnit', 'wholesaleMinQuantity', 'purchasePackQuantity']);

function formatAuditValue(value: unknown, field?: string): string {
  if (value === undefined || value === null || value === '') return '—';
  if (typeof value !== 'number') return String(value);
  return field && notPesos.has(field) ? String(value) : `₱${value.toFixed(2)}`;
}

type Entity = { product: CatalogProduct; variant: CatalogVariant; category: CatalogCategory };

function fieldOf(record: Entity[keyof Entity], field: string): unknown {
  if (field !== 'photo') return record[field as keyof typeof record];
  // The picture itself is too long to be told.
  const { thumbnailUri, photoUpdatedAt } = record as CatalogProduct;
  return thumbnailUri && (productIconKeyFromUri(thumbnailUri) ?? photoUpdatedAt);
}

type NewChange = Omit<CatalogAuditRecord, 'id' | 'updatedAt' | 'createdAt' | 'source'> & { source?: string };

const toRecord = (change: NewChange): CatalogAuditRecord => {
  const createdAt = new Date().toISOString();
  return { ...change, source: change.source ?? 'manual', id: newUuid(), createdAt, updatedAt: createdAt };
};

export function createdRecord<Kind extends keyof Entity>(
  entityType: Kind,
  record: Entity[Kind],
  { createdBy, source }: Attribution,
): NewChange {
  const { businessId, branchId = '', id, name } = record;
  const about = { businessId, branchId, entityType, entityId: id, entityName: name, createdBy, source };
  if (!('sellingPrice' in record)) {
    return { ...about, action: 'category_created', newValue: name, changedFields: ['name'] };
  }
  const price = formatAuditValue(record.sellingPrice);
  const parts = [name, price, `cost ${formatAuditValue(record.costPrice)}`];
  if ('unit' in record) parts.push(record.unit);
  const changedFields = ['name', 'sellingPrice', 'costPrice', ...('unit' in record ? ['unit'] : [])];
  const action = entityType === 'product' ? 'product_created' : 'variant_created';
  return { ...about, action, newValue: parts.join(' · '), changedFields };
}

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
    changedFields,
    createdBy,
    source,
  };
}

const KEPT_IN_A_BRANCH = 300;

/** Stored with the change that they are about. A branch keeps the newest. */
export async function noteChanges(changes: readonly NewChange[], together: Together): Promise<void> {
  const [first] = changes;
  if (!first) return;
  await catalogChanges.save(changes.slice(0, KEPT_IN_A_BRANCH).map(toRecord), together);
  const { businessId, branchId } = first;
  const old = await catalogChanges.select<{ id: string }>(
    'id',
    { businessId, branchId },
    { order: 'created_at DESC, id DESC', limit: 1000, offset: KEPT_IN_A_BRANCH },
    together,
  );
  await catalogChanges.remove(
    { businessId },
    old.map(({ id }) => id),
    together,
  );
}
