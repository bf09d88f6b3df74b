import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { cafe } from '@/apps/korvel/services/editions/cafe';
import { clinic } from '@/apps/korvel/services/editions/clinic';
import { duvozoz } from '@/apps/korvel/services/editions/duvozoz';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { fitness } from '@/apps/korvel/services/editions/fitness';
import { hardware } from '@/apps/korvel/services/editions/hardware';
import { laundry } from '@/apps/korvel/services/editions/laundry';
import { lawfirm } from '@/apps/korvel/services/editions/lawfirm';
import { resto } from '@/apps/korvel/services/editions/resto';
import { retail } from '@/apps/korvel/services/editions/retail';
import { salon } from '@/apps/korvel/services/editions/salon';

/** The editions in the order in which they are offered. */
const editions: Readonly<Record<BusinessVerticalId, Edition>> = {
  retail,
  cafe,
  resto,
  hardware,
  fitness,
  clinic,
  laundry,
  salon,
  duvozoz,
  lawfirm,
};

export const BUSINESS_VERTICALS: readonly Edition[] = Object.values(editions);

/** Records may come from a later version of the app, and be of a trade that this one doesn't know. */
export const editionOf = (id: BusinessVerticalId): Edition => editions[id] ?? retail;

const idByName: ReadonlyMap<string, BusinessVerticalId> = new Map(
  BUSINESS_VERTICALS.flatMap(({ id, aliases }) => [id, ...aliases].map((name) => [name, id] as const)),
);

/** Folds any business type that a form, a stored record or a cloud row may hold onto one of the ids. */
export function normalizeBusinessVertical(value: string | null | undefined): BusinessVerticalId {
  return idByName.get((value ?? '').trim().toLowerCase().normalize('NFC')) ?? 'retail';
}

export function getBusinessVertical(value: string | null | undefined): Edition {
  return editions[normalizeBusinessVertical(value)];
}

/** Checks a value that must be an id already: an alias or another letter case does not count. */
export function isBusinessVertical(value: unknown): value is BusinessVerticalId {
  return typeof value === 'string' && Object.hasOwn(editions, value);
}

/** The vertical that an edition was built or installed for. */
export function editionVertical(value: unknown): BusinessVerticalId | undefined {
  const installed = BUSINESS_VERTICALS.find(({ id, installedAs = id }) =>
    [id, installedAs].some((name) => name === value),
  );
  return installed?.livesAt ? undefined : installed?.id;
}

export const supportsAdvanceOrders = (id: string): boolean =>
  isBusinessVertical(id) && editions[id].takesAdvanceOrders === true;
