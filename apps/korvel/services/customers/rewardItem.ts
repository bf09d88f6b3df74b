import type { ProgramKind, RewardCatalogItem } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { readAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';

/** Something that a card gives, while it is being typed. */
export type RewardItemDraft = Record<
  | 'name'
  | 'description'
  | 'icon'
  | 'rewardType'
  | 'requirement'
  | 'discountKind'
  | 'discountAmount'
  | 'posItemReference'
  | 'usage'
  | 'duration'
  | 'unit',
  string
>;

const wholeOf = (text: string, least: number) => Math.max(least, Math.floor(readAmount(text)) || 0);

/**
 * Answers a reward with the fields of its own type alone: what was typed for another one is no part of it.
 */
export function rewardItemOf(
  kind: ProgramKind,
  draft: RewardItemDraft,
  known?: RewardCatalogItem,
): RewardCatalogItem {
  const rewardType = draft.rewardType as RewardCatalogItem['rewardType'];
  const isMembership = kind === 'membership';
  return {
    id: known?.id ?? `catalog-${newUuid()}`,
    name: draft.name.trim(),
    description: draft.description.trim() || undefined,
    icon: draft.icon,
    rewardType,
    requirement: isMembership ? 0 : wholeOf(draft.requirement, 0),
    ...(rewardType === 'discount' && {
      discountKind: draft.discountKind as RewardCatalogItem['discountKind'],
      discountAmount: Math.max(0, readAmount(draft.discountAmount) || 0),
    }),
    ...((rewardType === 'product' || rewardType === 'service') && {
      posItemReference: draft.posItemReference.trim() || undefined,
    }),
    ...(isMembership && {
      membershipDurationRequirement: {
        value: wholeOf(draft.duration, 1),
        unit: draft.unit as 'weeks' | 'months' | 'years',
      },
    }),
    usage: isMembership ? (draft.usage as RewardCatalogItem['usage']) : 'once',
    active: known?.active ?? true,
  };
}
