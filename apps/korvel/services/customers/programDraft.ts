import type {
  MembershipPlan,
  ProgramConfiguration,
  ProgramKind,
  RewardCatalogItem,
  RewardProgram,
} from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';
import { readAmount, writeAmount } from '@/platform/values/money';
import { defaultConfiguration } from './loyaltyRules';

// A card while its setup is being typed. Numbers are read, and lines are cleaned, once it is saved: a "10" is never a "1" on
// its way there.

export const PROGRAM_NAMES: Readonly<Record<ProgramKind, string>> = {
  points: 'Points card',
  punch: 'Stamp card',
  membership: 'Membership card',
};

export interface PlanDraft extends Pick<MembershipPlan, 'id' | 'label' | 'cycle'> {
  price: string;
  months: string;
}

export interface ProgramDraft {
  name: string;
  enabled: boolean;
  isPublic: boolean;
  spendAmount: string;
  pointsEarned: string;
  expirationDays: string;
  bonusMultiplier: string;
  targetCount: string;
  metric: string;
  qualifyingReference: string;
  feeAmount: string;
  validityMonths: string;
  plans: readonly PlanDraft[];
  takesCash: boolean;
  takesQr: boolean;
  qr: string;
  instructions: string;
  benefits: string;
  rewardLabel: string;
  rewardMessage: string;
  terms: string;
  catalog: readonly RewardCatalogItem[];
}

const MOST_BENEFITS = 12;

const planDraftOf = ({ id, label, cycle, price, durationMonths }: MembershipPlan): PlanDraft => ({
  id,
  label,
  cycle,
  price: writeAmount(price),
  months: String(durationMonths),
});

/** `say`: what a new card promises at first becomes the shop's own words, which its customers read. */
export function draftOfProgram(
  kind: ProgramKind,
  program?: RewardProgram,
  say = (english: string) => english,
): ProgramDraft {
  const configuration = program?.configuration ?? defaultConfiguration(kind);
  const { plans = [], paymentMethods = [], benefits = [], catalog = [] } = configuration;
  const number = (value = 0) => writeAmount(value);
  const takesQr = paymentMethods.includes('qr_payment');
  return {
    name: program?.name ?? PROGRAM_NAMES[kind],
    enabled: program?.enabled ?? true,
    isPublic: program?.publicRegistrationEnabled ?? true,
    spendAmount: number(configuration.spendAmount ?? 100),
    pointsEarned: number(configuration.pointsEarned ?? 1),
    expirationDays: number(configuration.expirationDays),
    bonusMultiplier: number(configuration.bonusMultiplier ?? 1),
    targetCount: number(configuration.targetCount ?? 10),
    metric: configuration.metric ?? 'purchases',
    qualifyingReference: configuration.qualifyingReference ?? '',
    feeAmount: number(configuration.feeAmount),
    validityMonths: number(configuration.validityMonths ?? 12),
    plans: plans.map(planDraftOf),
    takesCash: !takesQr || paymentMethods.includes('counter_cash'),
    takesQr,
    qr: configuration.paymentQrImageUrl ?? '',
    instructions: configuration.paymentInstructions ?? '',
    benefits: (program ? benefits : benefits.map(say)).join('\n'),
    rewardLabel: program ? (configuration.rewardLabel ?? '') : say(configuration.rewardLabel ?? ''),
    rewardMessage: configuration.rewardMessage ?? '',
    terms: configuration.terms ?? '',
    // The free item of the sample is in no real shop.
    catalog: program
      ? catalog
      : catalog.map((item) => ({ ...item, name: say(item.name), posItemReference: undefined })),
  };
}

/** Why a reward could not be given out at the till. */
export function faultOfReward({
  name,
  rewardType,
  discountAmount = 0,
  posItemReference,
}: RewardCatalogItem): string | undefined {
  if (!name.trim()) return 'Enter a name.';
  if (rewardType === 'discount') return discountAmount > 0 ? undefined : 'Enter how much comes off the bill.';
  if (rewardType === 'benefit') return undefined;
  return posItemReference ? undefined : 'Choose what they get for a full card.';
}

const atLeast = (least: number, text: string, fault: string) =>
  readAmount(text) >= least ? undefined : fault;

export function faultsOfProgram(kind: ProgramKind, draft: ProgramDraft): FormErrors<ProgramDraft> {
  const above = (text: string) => (readAmount(text) > 0 ? undefined : 'Enter a number above zero.');
  const months = atLeast(1, draft.validityMonths, 'Kept for at least one month.');
  const unready = draft.catalog.find((item) => item.active && faultOfReward(item));
  const common = {
    name: draft.name.trim() ? undefined : 'Enter a name.',
    catalog: unready && faultOfReward(unready),
  };
  if (kind === 'points') {
    return {
      ...common,
      spendAmount: above(draft.spendAmount),
      pointsEarned: above(draft.pointsEarned),
      expirationDays: atLeast(0, draft.expirationDays, 'Enter a number of days, or 0.'),
      bonusMultiplier: atLeast(1, draft.bonusMultiplier, 'Enter 1 or more.'),
    };
  }
  if (kind === 'punch') {
    return {
      ...common,
      targetCount: atLeast(2, draft.targetCount, 'A card has at least two stamps.'),
      validityMonths: months,
    };
  }
  const isPriced = draft.plans.every(
    ({ label, price, months: term }) =>
      label.trim() && price.trim() && readAmount(price) >= 0 && readAmount(term) >= 1,
  );
  const hasPlans = draft.plans.length > 0;
  return {
    ...common,
    plans: isPriced ? undefined : 'Give each plan a name, a price and at least one month.',
    feeAmount: hasPlans ? undefined : atLeast(0, draft.feeAmount, 'Enter an amount like 5 or 12.50.'),
    validityMonths: hasPlans ? undefined : months,
    qr: draft.takesQr && !draft.qr ? 'Add the QR code by which members pay.' : undefined,
  };
}

/** Makes a card's configuration from the setup. What the setup does not know of a card stays as it was. */
export function configurationOf(
  kind: ProgramKind,
  draft: ProgramDraft,
  known: ProgramConfiguration = defaultConfiguration(kind),
): ProgramConfiguration {
  const text = (value: string) => value.trim() || undefined;
  const whole = (value: string) => Math.floor(readAmount(value));
  const catalog = [...draft.catalog];
  if (kind === 'points') {
    return {
      ...known,
      spendAmount: readAmount(draft.spendAmount),
      pointsEarned: readAmount(draft.pointsEarned),
      expirationDays: whole(draft.expirationDays) || undefined,
      bonusMultiplier: readAmount(draft.bonusMultiplier),
      catalog,
    };
  }
  if (kind === 'punch') {
    return {
      ...known,
      targetCount: whole(draft.targetCount),
      validityMonths: whole(draft.validityMonths),
      metric: draft.metric as ProgramConfiguration['metric'],
      qualifyingReference: text(draft.qualifyingReference),
      rewardLabel: text(draft.rewardLabel),
      rewardMessage: text(draft.rewardMessage),
      terms: text(draft.terms),
      catalog,
    };
  }
  const lines = draft.benefits.split('\n').flatMap((line) => text(line) ?? []);
  return {
    ...known,
    feeAmount: readAmount(draft.feeAmount),
    validityMonths: whole(draft.validityMonths),
    plans: draft.plans.map(({ price, months, label, ...plan }) => ({
      ...plan,
      label: label.trim(),
      price: readAmount(price),
      durationMonths: whole(months),
    })),
    paymentMethods: [
      ...(draft.takesCash || !draft.takesQr ? (['counter_cash'] as const) : []),
      ...(draft.takesQr ? (['qr_payment'] as const) : []),
    ],
    paymentQrImageUrl: text(draft.qr),
    paymentInstructions: text(draft.instructions),
    benefits: lines.slice(0, MOST_BENEFITS),
    catalog,
  };
}
