import { categories, products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { findServices } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import type { Provider } from '@/apps/korvel/offline/clinic/types';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { createCategory } from '@/apps/korvel/services/catalog/categoryWrites';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { productService } from '@/apps/korvel/services/catalog/productService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { namedUuid } from '@/platform/values/namedUuid';

export type ClinicServiceKind = 'service' | 'laboratory' | 'package';

/** A service that a clinic sells by the hour, or a test. It is a product: the till has it at once. */
export interface ClinicService extends BranchScope {
  id: string;
  kind: ClinicServiceKind;
  name: string;
  code?: string;
  description?: string;
  price: number;
  durationMinutes: number;
  bufferMinutes: number;
  packageServiceIds: readonly string[];
  optionalConsumableProductIds: readonly string[];
  active: boolean;
}

/** The names of the till's shelves and the catalogue's categories. */
export const SHELVES: Readonly<Record<ClinicServiceKind, string>> = {
  service: 'Clinic Services',
  laboratory: 'Laboratory Tests',
  package: 'Service Packages',
};

/** Two tablets that enter the first test apart make one shelf. */
const shelfId = ({ businessId, branchId }: BranchScope, kind: ClinicServiceKind) =>
  namedUuid(`clinic shelf ${kind}`, businessId, branchId);

const USUAL_MINUTES = 30;
const SHORTEST_MINUTES = 5;

const minutesOf = (value: number | undefined) => (Number.isFinite(value) ? Math.round(value ?? 0) : 0);

const UNITS: Readonly<Record<ClinicServiceKind, string>> = {
  service: 'service',
  laboratory: 'test',
  package: 'package',
};

const kindOf = ({ itemKind, unit }: CatalogProduct): ClinicServiceKind => {
  if (itemKind === 'package') return 'package';
  return unit === UNITS.laboratory ? 'laboratory' : 'service';
};

export const serviceOf = (product: CatalogProduct): ClinicService => ({
  id: product.id,
  businessId: product.businessId,
  branchId: product.branchId,
  name: product.name,
  kind: kindOf(product),
  code: product.sku,
  description: product.description,
  price: product.sellingPrice,
  durationMinutes: product.durationMinutes ?? USUAL_MINUTES,
  bufferMinutes: product.bufferMinutes ?? 0,
  packageServiceIds: product.packageServiceIds ?? [],
  optionalConsumableProductIds: product.optionalConsumableProductIds ?? [],
  active: product.status === 'active',
});

/** Lists a clinic's services by name. */
export async function listClinicServices(
  branch: BranchScope,
  { active = false } = {},
): Promise<ClinicService[]> {
  return (await findServices(branch, { kinds: ['service', 'package'], isActive: active })).map(serviceOf);
}

export const servicesById = async (
  branch: BranchScope,
  ids: readonly string[],
  together?: Together,
): Promise<ReadonlyMap<string, ClinicService>> =>
  new Map((await products.getMany(branch, ids, together)).map((each) => [each.id, serviceOf(each)]));

/** Answers how long a visit of these keeps the time behind it free: for one rest, however many they are. */
export const longestRest = (services: ReadonlyArray<ClinicService | undefined>): number =>
  Math.max(0, ...services.map((service) => service?.bufferMinutes ?? 0));

/** When a service is changed, what is not given stays. */
export type ClinicServiceInput = BranchScope &
  Pick<ClinicService, 'kind'> &
  Partial<Omit<ClinicService, keyof BranchScope | 'kind'>>;

async function ensureShelf(
  branch: BranchScope,
  kind: ClinicServiceKind,
  together: Together,
): Promise<string> {
  const id = shelfId(branch, kind);
  if (!(await categories.get(branch, id, together))) {
    const { businessId, branchId } = branch;
    await createCategory({ id, businessId, branchId, name: SHELVES[kind] }, together);
  }
  return id;
}

export async function saveClinicService({ id, kind, ...input }: ClinicServiceInput): Promise<ClinicService> {
  const { businessId, branchId } = input;
  const { userId } = await requireRight(id ? 'products.edit' : 'products.create');
  return writeTogether(async (together) => {
    const known = id ? await products.get({ businessId }, id, together) : undefined;
    const entered = { ...(known && serviceOf(known)), ...input };
    const { price = Number.NaN, active = true, durationMinutes, bufferMinutes, code, description } = entered;
    const { packageServiceIds = [], optionalConsumableProductIds = [] } = entered;
    const name = entered.name?.trim();
    if (!name) throw new UserActionError('Service name is required.');
    if (!(Number.isFinite(price) && price >= 0)) throw new UserActionError('Enter a valid service price.');
    const fields = {
      name,
      sku: code?.trim() || undefined,
      description: description?.trim() || undefined,
      sellingPrice: price,
      durationMinutes: Math.max(SHORTEST_MINUTES, minutesOf(durationMinutes) || USUAL_MINUTES),
      bufferMinutes: Math.max(0, minutesOf(bufferMinutes)),
      packageServiceIds: [...packageServiceIds],
      optionalConsumableProductIds: [...optionalConsumableProductIds],
      categoryId:
        known && kindOf(known) === kind
          ? known.categoryId
          : await ensureShelf({ businessId, branchId }, kind, together),
      // A service that is counted by the visit or the tooth stays so.
      unit: known && kindOf(known) === kind ? known.unit : UNITS[kind],
      itemKind: kind === 'package' ? ('package' as const) : ('service' as const),
    };
    if (known) {
      const status = active ? ('active' as const) : ('archived' as const);
      const patch = { ...fields, status, updatedBy: userId };
      return serviceOf(await productService.update({ businessId }, known.id, patch, together));
    }
    const product = { ...fields, businessId, branchId, inventoryPolicy: 'none' as const };
    return serviceOf(await createProduct({ ...product, id, createdBy: userId }, {}, together));
  });
}

/** The price that the doctor asks for it, else the clinic's. */
export const priceWith = (
  { id, price }: Pick<ClinicService, 'id' | 'price'>,
  provider: Pick<Provider, 'professionalFees'> | undefined,
): number => provider?.professionalFees[id] ?? price;
