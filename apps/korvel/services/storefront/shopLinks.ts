import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { KORVEL_WEB_APP_URL } from '@/apps/korvel/services/updates/addresses';
import type { ShopKind } from './shopCloud';

const LONGEST = 64;
const TRIES = 8;

/** "Café Niño" is found under cafe-nino. */
function safeStoreSlug(text: string): string {
  const plain = text.normalize('NFKD').replace(/[\u0300-\u036f]/g, '');
  const slug = plain
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
  return slug.slice(0, LONGEST).replace(/-$/, '') || 'korvel';
}

export const storefrontSlug = (...parts: ReadonlyArray<string | undefined>): string =>
  safeStoreSlug(parts.filter(Boolean).join('-'));

/** The same letters for the same branch, each time. */
function stableStoreSuffix({ businessId, branchId }: BranchScope): string {
  let hash = 2166136261;
  for (const unit of `${businessId}:${branchId}`) {
    hash = Math.imul(hash ^ unit.charCodeAt(0), 16777619) >>> 0;
  }
  return hash.toString(36).slice(0, 6).padStart(6, '0');
}

/** Lists names for a shop's link, the best one first: the shop around the corner may have the same name. */
export function linkCandidates(branch: BranchScope, wanted: string): string[] {
  const base = safeStoreSlug(wanted);
  const suffix = stableStoreSuffix(branch);
  return Array.from({ length: TRIES }, (_, attempt) => {
    const tail = attempt === 0 ? '' : attempt === 1 ? `-${suffix}` : `-${suffix}-${attempt}`;
    return `${base.slice(0, LONGEST - tail.length).replace(/-$/, '')}${tail}`;
  });
}

const PATHS = { online: 'shop', distribution: 'distribution' } as const;

/** The address where customers find a shop; all but its own name when there is none yet. */
export const shopAddress = (kind: ShopKind, slug: string): string =>
  `${(KORVEL_WEB_APP_URL ?? '').replace(/\/+$/, '')}/${PATHS[kind]}/${encodeURIComponent(slug)}`;
