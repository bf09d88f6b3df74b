import type {
  ProgramConfiguration,
  ProgramKind,
  RewardCatalogItem,
} from '@/apps/korvel/offline/customers/loyaltyRecords';
import { dayText } from '@/platform/values/businessDate';
import type { TextValues } from '@/platform/values/filledText';
import type { CustomerValueProgram } from './valuePrograms';

// The words about cards on a customer's own page: on the web, and where the app shows what they see.

/** Puts a text into the reader's language, with its values. */
type Say = (text: string, values?: TextValues) => string;

export const REWARD_GLYPHS: Readonly<Record<string, string>> = {
  discount: '%',
  delivery: '↗',
  crown: '♛',
  ticket: '◫',
};

export const CATALOGUES: Readonly<Record<ProgramKind, string>> = {
  points: 'Points Catalogue',
  punch: 'Punch Card Catalogue',
  membership: 'Membership Catalogue',
};

export const NO_CLAIMS: Readonly<Record<ProgramKind, string>> = {
  points: 'No points claims yet.',
  punch: 'No punch card claims yet.',
  membership: 'No membership claims yet.',
};

/** Claimed at home, a reward is over before its owner has come to the shop. */
export const CLAIM_HINT = 'Press “Claim” at the counter: the code is good for 30 minutes.';

export const CLAIM_STATES: Readonly<Record<string, string>> = {
  pending: 'PENDING',
  redeemed: 'REDEEMED',
  expired: 'EXPIRED',
};

const USES: Readonly<Record<RewardCatalogItem['usage'], string>> = {
  unlimited: 'unlimited',
  once: 'once',
  per_visit: 'per visit',
  monthly: 'monthly',
  annually: 'annually',
};

/** Written out: a page takes along the Filipino of the texts that stand in its code. */
export const UNITS = { weeks: 'weeks', months: 'months', years: 'years' } as const;

export function standOf(
  {
    kind,
    status,
    currentValue = 0,
    expiresAt,
    targetCount = 10,
  }: CustomerValueProgram & { targetCount?: number },
  say: Say,
): string {
  if (status === 'pending_payment') return say('Waiting for payment');
  if (kind === 'points') {
    return say('{points} points available', { points: currentValue.toLocaleString('en-PH') });
  }
  if (kind === 'punch') {
    return say('{stamps}/{target} stamps collected', { stamps: currentValue, target: targetCount });
  }
  if (!expiresAt) return say('Active member benefits');
  const date = dayText(expiresAt);
  return status === 'expired' ? say('Ended on {date}', { date }) : say('Valid through {date}', { date });
}

/** Tells what the shop has written of a card beside its rewards: what it promises, and on which terms. */
export function writtenOf(
  { kind, configuration }: { kind: ProgramKind; configuration: ProgramConfiguration },
  collected: number,
  say: Say,
): { promises: string[]; terms: string[] } {
  const { benefits = [], rewardLabel, rewardMessage, targetCount = 10 } = configuration;
  const { terms = '', validityMonths: months = 0, expirationDays: days = 0 } = configuration;
  if (kind === 'membership') return { promises: benefits, terms: [] };
  if (kind === 'points') {
    return { promises: [], terms: days > 0 ? [say('Points are good for {days} days.', { days })] : [] };
  }
  const given = (...lines: ReadonlyArray<string | undefined | false>) =>
    lines.flatMap((line) => (line ? [line] : []));
  return {
    promises: given(
      collected >= targetCount && rewardMessage,
      rewardLabel && say('For a full card: {reward}', { reward: rewardLabel }),
    ),
    terms: given(
      months === 1 && say('The card is good for one month.'),
      months > 1 && say('The card is good for {months} months.', { months }),
      ...terms.split('\n'),
    ),
  };
}

export function costOf(kind: ProgramKind, { requirement, usage }: RewardCatalogItem, say: Say): string {
  if (kind === 'points') return say('{points} points', { points: requirement });
  if (kind === 'punch') return say('{stamps} stamps', { stamps: requirement });
  return say(USES[usage]);
}

/** Says for how long somebody has to be a member before they get a reward. */
export const stayText = (
  { value, unit }: NonNullable<RewardCatalogItem['membershipDurationRequirement']>,
  say: Say,
): string => say('Requires {time}', { time: `${value} ${say(UNITS[unit])}` });

/** The text in the code that staff scan. */
export const claimQrValue = (claimCode: string): string =>
  `ZANDORO:${claimCode.startsWith('VAL-') ? 'PROGRAM' : 'LOYALTY'}-CLAIM:${claimCode.trim().toUpperCase()}`;

export const CLAIM_USE =
  'Present this one-time QR to staff. It belongs only to this {kind} catalogue and cannot redeem a different program.';

/** Says how much a claim has taken off its card. */
export function reservedText(kind: ProgramKind | null | undefined, requirement: number, say: Say): string {
  const amount = requirement.toLocaleString('en-PH');
  if (requirement <= 0) return say('Membership benefit');
  if (kind === 'points') return say('{points} points', { points: amount });
  return kind === 'punch' ? say('{stamps} stamps', { stamps: amount }) : say('{amount} required', { amount });
}
