import type { Refusal } from '@/apps/korvel/offline/fitness/entitlementRecords';
import type { EntitlementKind } from '@/apps/korvel/offline/fitness/memberPlan';
import type { GymMember } from '@/apps/korvel/services/fitness/fitnessEntitlements';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { nearTimeText } from '@/platform/values/timeTexts';
import type { KitStatusChipProps } from '@/ui/kit/KitStatusChip';

export const KINDS: Readonly<Record<EntitlementKind, string>> = {
  membership: 'membership',
  class_pack: 'class pack',
  trainer_session: 'trainer session',
};

const REFUSED: Readonly<Record<Refusal, KitStatusChipProps>> = {
  cancelled: { label: 'Cancelled', tone: 'neutral' },
  frozen: { label: 'Frozen', tone: 'info' },
  not_started: { label: 'Not started', tone: 'warning' },
  expired: { label: 'Expired', tone: 'danger' },
  no_uses: { label: 'No uses left', tone: 'danger' },
};

export const chipOf = ({ refusal, meanwhile }: GymMember): KitStatusChipProps =>
  refusal ? REFUSED[refusal] : { label: meanwhile ? 'Paid ahead' : 'Active', tone: 'success' };

export const isToCome = ({ refusal, meanwhile }: GymMember): boolean =>
  refusal === 'not_started' || meanwhile !== undefined;

export function untilText(member: GymMember): string {
  const { expiresAt, startsAt, refusal } = member;
  if (refusal === 'cancelled') return '';
  if (isToCome(member)) return fillText('From {date}', { date: dayText(startsAt) });
  if (!expiresAt) return 'No expiry';
  const date = dayText(expiresAt);
  return expiresAt < philippineBusinessDate()
    ? fillText('Expired {date}', { date })
    : fillText('Until {date}', { date });
}

export const cameText = (at: string): string => fillText('Checked in at {time}', { time: nearTimeText(at) });

const DAY_MS = 86_400_000;

export function daysLeftText(member: GymMember): string | undefined {
  const { expiresAt, refusal } = member;
  if (!expiresAt || refusal === 'cancelled') return undefined;
  if (isToCome(member)) return fillText('Until {date}', { date: dayText(expiresAt) });
  const days = Math.round((Date.parse(expiresAt) - Date.parse(philippineBusinessDate())) / DAY_MS);
  if (days < 0) return undefined;
  if (days === 0) return 'Last day today';
  return days === 1 ? '1 day left' : fillText('{days} days left', { days });
}

export function usesText({ remainingUses, refusal }: GymMember): string | undefined {
  if (remainingUses === undefined || refusal === 'cancelled') return undefined;
  if (remainingUses < 0) return fillText('{count} too many', { count: -remainingUses });
  return remainingUses === 1 ? '1 use left' : fillText('{count} uses left', { count: remainingUses });
}
