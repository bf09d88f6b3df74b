import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ShopStatus } from '@/apps/korvel/offline/storefront/storefrontRecords';
import { UserActionError, WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { askShop, fetchShops, type ShopKind } from './shopCloud';
import { linkCandidates } from './shopLinks';

interface ShopChanges {
  slug?: string;
  displayName?: string;
  description?: string;
  contactPhone?: string;
  pickupAddress?: string;
  status?: ShopStatus;
}

const COLUMNS = {
  displayName: 'display_name',
  description: 'description',
  contactPhone: 'contact_phone',
  pickupAddress: 'pickup_address',
  status: 'status',
} as const;

const LINK = /^[a-z0-9]+(?:-[a-z0-9]+)*$/;
const OFFLINE = 'Your shop can be changed while you are online. What you have entered stays here.';

const send = async ({ branchId }: BranchScope, kind: ShopKind, changes: object) =>
  (
    await askShop(
      {
        procedure: 'korvel_save_shop',
        given: { p_branch_id: branchId, p_shop: kind, p_changes: changes },
      },
      OFFLINE,
    )
  ).error;

/** Sends what was changed alone. A link that somebody chose is theirs or refused. */
export async function saveShop(
  branch: BranchScope,
  kind: ShopKind,
  changes: ShopChanges,
  more: object = {},
): Promise<void> {
  const { slug } = changes;
  if (slug !== undefined && !LINK.test(slug)) {
    throw new WrongFields<ShopChanges>({
      slug: 'Store link may contain lowercase letters, numbers, and single hyphens only.',
    });
  }
  const columns = Object.entries(COLUMNS).flatMap(([name, column]) =>
    name in changes ? [[column, changes[name as keyof typeof COLUMNS] ?? '']] : [],
  );
  const error = await send(branch, kind, {
    ...Object.fromEntries(columns),
    ...(slug === undefined ? {} : { slug }),
    ...more,
  });
  if (error === 'link_taken') {
    throw new WrongFields<ShopChanges>({ slug: 'Another shop has this link. Choose another one.' });
  }
  if (error) throw new UserActionError(error);
  await fetchShops(branch);
}

/** Opens a shop under the best link that is free. */
export async function openShop(
  branch: BranchScope,
  kind: ShopKind,
  { slug = '', ...changes }: ShopChanges,
): Promise<void> {
  for (const candidate of linkCandidates(branch, slug || changes.displayName || '')) {
    try {
      await saveShop(branch, kind, { ...changes, slug: candidate }, { isNew: true });
      return;
    } catch (error) {
      if (!(error instanceof WrongFields)) throw error;
    }
  }
  throw new UserActionError('A unique Storefront link could not be reserved. Please try creating it again.');
}
