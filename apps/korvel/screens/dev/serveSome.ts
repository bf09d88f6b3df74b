/*
 * Fills an empty catalog with the services and goods of a trade, taken from a fixed price list.
 * The trade picks the list, the search tells whether the catalog already has products, and a
 * general category is made sure of before everything goes out in one batch. The result speaks of
 * the list and not of the writing: true also comes back when products were there already and
 * nothing was added.
 */
import type { CatalogScope } from '@/apps/korvel/offline/catalog/records';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { categoryService } from '@/apps/korvel/services/catalog/categoryService';
import { countedGoods, doneWork } from '@/apps/korvel/services/catalog/productEditorValue';
import { productService } from '@/apps/korvel/services/catalog/productService';

/** What is done, and what is handed over, with their prices. */
interface PriceList {
  /**
   * Prices by name. The name becomes the product's name, so it can stand only once in a list, and
   * the batch keeps the order written here.
   */
  services: Record<string, number>;
  goods: Record<string, number>;
  /** Where the work is paid by something else than its times. */
  unit?: string;
}

/**
 * Partial, because only some trades have a list here. A trade added to this table is served
 * without any other change in this file.
 */
const PRICES: Partial<Record<BusinessVerticalId, PriceList>> = {
  clinic: {
    services: {
      'General check-up': 500,
      'Pedia consultation': 600,
      'Follow-up visit': 300,
      'Medical certificate': 150,
      'Blood pressure': 50,
      'Wound dressing': 250,
      'Flu vaccine': 1200,
      'CBC + urinalysis': 480,
    },
    goods: {
      'Paracetamol 500 mg': 4,
      'Vitamin C 500 mg': 6,
      'Surgical mask, box of 50': 95,
      'Digital thermometer': 180,
      'Gauze 4×4': 12,
      'Alcohol 70% 500 mL': 85,
    },
  },
  salon: {
    services: {
      'Haircut, ladies': 200,
      'Haircut, men': 120,
      'Hair color': 1200,
      'Rebond + treatment': 2500,
      'Brazilian blowout': 1800,
      Manicure: 120,
      Pedicure: 150,
      'Foot spa': 350,
    },
    goods: {
      'Keratin shampoo 250 mL': 280,
      'Argan oil 60 mL': 220,
      'Hair wax': 150,
      'Nail polish': 65,
      'Hair clips, set of 6': 45,
      'Foot scrub 200 g': 180,
    },
  },
  fitness: {
    services: {
      'Walk-in day pass': 80,
      'Monthly membership': 1200,
      'Annual membership': 10000,
      'Zumba class': 100,
      'Boxing class': 200,
      'Personal training, 1 session': 500,
      'Personal training, 10 sessions': 4500,
    },
    goods: {
      'Mineral water 500 mL': 20,
      'Whey protein sachet': 95,
      'Energy drink 250 mL': 45,
      'Gym towel': 150,
      'Hand wraps': 220,
      'Shaker bottle': 180,
    },
  },
  laundry: {
    unit: 'kg',
    services: {
      'Wash, dry & fold': 35,
      'Wash & dry only': 28,
      'Comforters & blankets': 65,
      'Press only': 50,
      'Rush, same day': 55,
    },
    goods: {
      'Detergent sachet': 12,
      'Fabric softener sachet': 10,
      'Bleach 250 mL': 22,
      'Laundry bag': 35,
      'Hanger, set of 10': 60,
      'Stain remover 100 mL': 75,
    },
  },
};

/** The price list of a trade that has no starter shelf; says whether there is one. */
export async function serveSome(scope: CatalogScope, vertical: BusinessVerticalId): Promise<boolean> {
  // A trade without a list ends here with false, before the catalog is read or a category is made.
  const prices = PRICES[vertical];
  if (!prices) return false;
  // Any product at all in this scope counts as filled, even one that is not from the list, so a
  // second run adds nothing twice.
  if ((await productService.search(scope)).length > 0) return true;
  // The products below need the id of their category, so it has to exist before the batch.
  // Services and goods share it.
  const { id: categoryId } = (await categoryService.ensureGeneralCategory(scope)).category;
  // Laundry work is sold by the kilo; the other lists name no unit and take the one that comes
  // with doneWork.
  const unit = prices.unit ?? doneWork.unit;
  // Later keys win over the spread defaults, so unit has to stand after doneWork and countedGoods.
  // Services are given no cost of their own here. Goods cost 70% of their price, rounded to a
  // whole number: a price of 4 gives 2.8 and so 3, and 22 gives 15.4 and so 15.
  await productService.createBatch([
    ...Object.entries(prices.services).map(([name, sellingPrice]) => ({
      ...scope,
      ...doneWork,
      unit,
      name,
      sellingPrice,
      categoryId,
    })),
    ...Object.entries(prices.goods).map(([name, sellingPrice]) => ({
      ...scope,
      ...countedGoods,
      unit: 'pcs',
      name,
      sellingPrice,
      costPrice: Math.round(sellingPrice * 0.7),
      categoryId,
    })),
  ]);
  return true;
}
