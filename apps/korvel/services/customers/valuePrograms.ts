import type { ProgramKind, RewardCatalogItem } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { philippineBusinessDate } from '@/platform/values/businessDate';

// Which of a customer's cards are shown, what they are called together, and what they give.

/** A card as these rules read it, whoever holds the record. */
export interface CustomerValueProgram {
  kind: ProgramKind;
  status?: string;
  /** Points or stamps. */
  currentValue?: number;
  membershipDurationValue?: number;
  membershipDurationUnit?: DurationUnit;
  joinedAt?: string;
  expiresAt?: string | null;
}

type DurationUnit = 'weeks' | 'months' | 'years';

/** A card as it stands today. Nobody writes down that the time of an active one is over. */
export const statusOfCard = <Status extends string>(
  status: Status,
  expiresAt: string | null | undefined,
): Status | 'expired' =>
  status === 'active' && expiresAt && expiresAt < philippineBusinessDate() ? 'expired' : status;

const ORDER: readonly ProgramKind[] = ['points', 'punch', 'membership'];
const DAYS: Readonly<Record<DurationUnit, number>> = { weeks: 7, months: 30, years: 365 };
const DAY_MS = 86_400_000;

/** A membership that has ended or waits for its payment says so on the card; an old points card just goes. */
const isShown = ({ kind, status }: CustomerValueProgram) =>
  status === 'active' || (kind === 'membership' && (status === 'expired' || status === 'pending_payment'));

/** One of each kind, always in the same order. */
export const getVisibleCustomerValuePrograms = <P extends CustomerValueProgram>(
  programs: readonly P[] = [],
): P[] =>
  ORDER.flatMap((kind) => programs.find((program) => program.kind === kind && isShown(program)) ?? []);

export function getCustomerValueCardBadge(visible: readonly CustomerValueProgram[]): string {
  if (visible.length > 1) return `${visible.length}-IN-1 CARD`;
  return visible[0] ? `${visible[0].kind.toUpperCase()} CARD` : 'CUSTOMER CARD';
}

/** The length that was paid for counts, not the time served: a perk of a year's plan is there on its first day. */
function memberDaysOf(program: CustomerValueProgram): number {
  const { membershipDurationValue: value, membershipDurationUnit: unit, joinedAt, expiresAt } = program;
  const paidFor = value && unit ? value * DAYS[unit] : 0;
  if (paidFor !== 0 || !joinedAt || !expiresAt) return paidFor;
  const days = Math.round((Date.parse(expiresAt) - Date.parse(joinedAt)) / DAY_MS);
  return Math.max(0, days || 0);
}

export function canClaimCustomerProgramReward(
  program: CustomerValueProgram,
  requirement: number,
  duration?: RewardCatalogItem['membershipDurationRequirement'],
): boolean {
  if (program.status !== 'active') return false;
  if (program.kind !== 'membership')
    return Math.max(0, program.currentValue ?? 0) >= Math.max(0, requirement);
  return !duration || memberDaysOf(program) >= Math.max(1, duration.value) * DAYS[duration.unit];
}
