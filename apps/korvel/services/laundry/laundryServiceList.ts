import { findServices } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import { laundryServices } from '@/apps/korvel/offline/editions/editionRecords';
import { recipeOfLine } from '@/apps/korvel/offline/inventory/recipes/madeOf';
import { recipes } from '@/apps/korvel/offline/inventory/recipes/recipeRecords';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { ensureGeneralCategory } from '@/apps/korvel/services/catalog/generalCategory';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { productService } from '@/apps/korvel/services/catalog/productService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

/** How a laundry charges for a service. The till has the same one among its goods. */
export interface LaundryService {
  id: string;
  name: string;
  category: string;
  pricingUnit: string;
  unitPrice: number;
  minimumQuantity: number;
  /** Absent for one that was only ever entered at the till. */
  standardTurnaroundHours?: number;
  rushSurchargePercent: number;
  /** Washing takes its supplies off the stock. */
  usesSupplies: boolean;
  product: CatalogProduct;
}

/** What a load is priced by. */
export type PricedService = Omit<LaundryService, 'category' | 'usesSupplies' | 'product'>;

export async function listLaundryServices(branch: BranchScope): Promise<LaundryService[]> {
  const found = await findServices(branch);
  const ids = found.map(({ id }) => id);
  if (ids.length === 0) return [];
  const { businessId } = branch;
  const terms = new Map((await laundryServices.getMany({ businessId }, ids)).map((each) => [each.id, each]));
  const versions = await recipes.find(
    { businessId },
    { where: `product IN (${placeholders(ids.length)})`, params: ids },
  );
  const now = new Date().toISOString();
  return found.map((product) => {
    const { id, name, unit, sellingPrice } = product;
    const own = terms.get(id);
    const recipe = recipeOfLine({ productId: id }, versions, now);
    return {
      id,
      name,
      product,
      pricingUnit: unit,
      unitPrice: sellingPrice,
      category: own?.category ?? 'other',
      minimumQuantity: own?.minimumQuantity ?? 1,
      standardTurnaroundHours: own?.standardTurnaroundHours,
      rushSurchargePercent: own?.rushSurchargePercent ?? 0,
      usesSupplies: (recipe?.components.length ?? 0) > 0,
    };
  });
}

export type LaundryServiceInput = BranchScope & {
  /** The id of a service that is changed. Its unit stays: bags that are in the shop were weighed in it. */
  id?: string;
  standardTurnaroundHours: number;
} & Pick<
    LaundryService,
    'name' | 'category' | 'pricingUnit' | 'unitPrice' | 'minimumQuantity' | 'rushSurchargePercent'
  >;

/** A service is sold like any other goods: the till has it at once, and so does a change of its price. */
export async function saveLaundryService(service: LaundryServiceInput): Promise<CatalogProduct> {
  const { businessId, branchId, id, unitPrice, standardTurnaroundHours, pricingUnit } = service;
  const name = service.name.trim();
  if (!name) throw new UserActionError('Service name is required.');
  if (!(Number.isFinite(unitPrice) && unitPrice >= 0)) {
    throw new UserActionError('Service price must be zero or greater.');
  }
  if (!(Number.isFinite(standardTurnaroundHours) && standardTurnaroundHours > 0)) {
    throw new UserActionError('Turnaround hours must be greater than zero.');
  }
  const { userId: createdBy } = await requireRight(id ? 'products.edit' : 'products.create');
  const { category: general } = await ensureGeneralCategory({ businessId, branchId }, createdBy);
  return writeTogether(async (together) => {
    const product = id
      ? await productService.update({ businessId }, id, { name, sellingPrice: unitPrice }, together)
      : await createProduct(
          {
            businessId,
            branchId,
            name,
            createdBy,
            categoryId: general.id,
            sellingPrice: unitPrice,
            unit: pricingUnit,
            itemKind: 'service',
            inventoryPolicy: 'none',
          },
          { generateSkuIfMissing: true },
          together,
        );
    const { category, minimumQuantity, rushSurchargePercent } = service;
    const terms = { category, minimumQuantity, rushSurchargePercent, standardTurnaroundHours };
    const [known] = await laundryServices.getMany({ businessId }, [product.id], together);
    const createdAt = known?.createdAt ?? new Date().toISOString();
    await laundryServices.save(
      [{ ...terms, id: product.id, businessId, createdAt, updatedAt: '' }],
      together,
    );
    return product;
  });
}
