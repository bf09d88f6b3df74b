import {
  cardDiscounts,
  type DiscountCard,
  type PosDiscountConfiguration,
} from '@/apps/korvel/offline/pos/cardDiscountRecords';
import { cardDiscountsOfDevice, type PosDiscountConfigurations } from '@/apps/korvel/services/pos/posStores';
import { namedUuid } from '@/platform/values/namedUuid';

let last: { branchId: string; configurations: PosDiscountConfigurations } | undefined;

/** Answers what was read last, to be drawn at once. */
export const peekPosDiscountConfigurations = (branchId: string): PosDiscountConfigurations | undefined =>
  last?.branchId === branchId ? last.configurations : undefined;

/** The same at all tills of the branch. Until one of them has set a card's discount, each goes by its own. */
export async function loadPosDiscountConfigurations(
  businessId: string,
  branchId: string,
): Promise<PosDiscountConfigurations> {
  const configurations = { ...(await cardDiscountsOfDevice.of(businessId, branchId).load()) };
  const set = await cardDiscounts.find({ businessId, branchId });
  for (const { card, name, percentage, minimumSubtotal } of set) {
    configurations[card] = { name, percentage, minimumSubtotal };
  }
  last = { branchId, configurations };
  return configurations;
}

export async function savePosDiscountConfiguration(
  businessId: string,
  branchId: string,
  card: DiscountCard,
  configuration: PosDiscountConfiguration,
): Promise<PosDiscountConfigurations> {
  const id = namedUuid('card discount', branchId, card);
  await cardDiscounts.save([{ ...configuration, id, businessId, branchId, card, updatedAt: '' }]);
  return loadPosDiscountConfigurations(businessId, branchId);
}
