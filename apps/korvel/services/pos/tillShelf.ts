import { listFilledCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogCategory } from '@/apps/korvel/offline/catalog/types';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { areGoodsComing } from '@/apps/korvel/offline/sync/syncCursors';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { workspaceInMemory } from '@/apps/korvel/services/session/setup/workspaceSettling';
import { performanceCacheRegistry } from '@/apps/korvel/services/shell/performanceCacheRegistry';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { drawAfter } from '@/platform/page/firstAnswers';
import { type PosProductShell, type ShelfFilter, searchPosCatalogShell } from './posCatalog';

export const SHELF_PAGE = 80;

export interface TillShelf extends RecordPage<PosProductShell> {
  /** A new device is still getting its goods. */
  isComing: boolean;
  /**
   * The categories that something is sold in. They stand above the goods: a moment later they would push these away from the
   * finger.
   */
  categories: readonly CatalogCategory[];
}

async function read(filter: ShelfFilter, limit: number): Promise<TillShelf> {
  // Asked before: when all are here by then, the search finds them.
  const isComing = await areGoodsComing(filter);
  const [goods, categories] = await Promise.all([
    searchPosCatalogShell(filter, { limit }),
    listFilledCategories(filter, { isPriced: isFoodService(filter.vertical) }),
  ]);
  return { isComing, categories, ...goods };
}

const questionOf = (
  { businessId, branchId, vertical, query, kind, categoryId }: ShelfFilter,
  limit: number,
) => JSON.stringify([businessId, branchId, vertical, query || null, kind, categoryId, limit]);

interface EarlyShelf {
  question: string;
  shelf: TillShelf;
}

let early: Promise<EarlyShelf | undefined> | undefined;
/** The shelf that the early reading has found. */
let found: EarlyShelf | undefined;

function forget(): void {
  early = undefined;
  found = undefined;
}

async function readEarly(): Promise<EarlyShelf | undefined> {
  const session = await getKorvelSession();
  if (!session) return undefined;
  await getBusinessProfile(session.businessId);
  const { businessId, branchId, vertical, loading } = workspaceInMemory(session);
  if (loading || vertical.quotesOnPaper) return undefined;
  const filter = { businessId, branchId, vertical: vertical.id };
  return { question: questionOf(filter, SHELF_PAGE), shelf: await read(filter, SHELF_PAGE) };
}

/**
 * Reads the shelf before the till is drawn, and while it is still being checked who may open it: then its
 * goods are there with its first frame.
 */
export function readShelfEarly(): void {
  const reading = readEarly().catch(() => undefined);
  early = reading;
  drawAfter(reading);
  void reading.then((shelf) => {
    if (early === reading) found = shelf;
  });
}

cacheAsideService.subscribe(['products', 'inventory'], forget);
performanceCacheRegistry.register('till-shelf', forget);

/** Answers the shelf if it is in memory, for the till's first frame, which cannot wait. */
export const shelfInMemory = (filter: ShelfFilter, limit: number): TillShelf | undefined =>
  found?.question === questionOf(filter, limit) ? found.shelf : undefined;

/** Reads what the till has to sell, with what is left of each. */
export async function readTillShelf(filter: ShelfFilter, limit: number): Promise<TillShelf> {
  const reading = early;
  const known = await reading;
  // Something may have changed meanwhile.
  const isKnown = early === reading && known?.question === questionOf(filter, limit);
  forget();
  return isKnown ? known.shelf : read(filter, limit);
}
