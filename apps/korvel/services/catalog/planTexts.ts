import type { EntitlementKind, MemberPlan } from '@/apps/korvel/offline/fitness/memberPlan';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';

/** What a gym's service gives, as it is typed. */
export interface PlanTexts {
  /** Empty: nobody has said it, and it goes by its name. */
  planKind: '' | EntitlementKind | 'none';
  planLength: string;
  /** Empty: it lasts until its uses are taken. */
  planUnit: string;
  planUses: string;
  /** Empty: the whole gym. */
  planGoodFor: string;
}

export const blankPlan: PlanTexts = {
  planKind: '',
  planLength: '',
  planUnit: '',
  planUses: '',
  planGoodFor: '',
};

const textOf = (value: number | undefined) => (value === undefined ? '' : String(value));

export const textsOfPlan = (plan: MemberPlan | undefined): PlanTexts =>
  plan
    ? {
        planKind: plan.kind,
        planLength: textOf(plan.unit ? (plan.length ?? 1) : undefined),
        planUnit: plan.unit ?? '',
        planUses: textOf(plan.uses),
        planGoodFor: plan.goodFor ?? '',
      }
    : blankPlan;

/** What the form shows: as it was said, else as it seems. */
export const shownPlan = (values: PlanTexts, seeming: MemberPlan): PlanTexts =>
  values.planKind ? values : textsOfPlan(seeming);

const countIn = (text: string) => Number(text.trim());

/** Answers what is wrong with it. */
export function checkPlan({ planKind, planLength, planUnit, planUses }: PlanTexts): FormErrors<PlanTexts> {
  if (planKind === '' || planKind === 'none') return {};
  const isCount = (text: string) => Number.isInteger(countIn(text)) && countIn(text) >= 1;
  if (planUnit && !isCount(planLength)) return { planLength: 'Enter a whole number of 1 or more.' };
  if (planUses.trim() ? !isCount(planUses) : !planUnit) {
    return {
      planUses: planUses.trim()
        ? 'Enter a whole number of 1 or more.'
        : 'Enter the uses, or how long it lasts.',
    };
  }
  return {};
}

export function readPlan(texts: PlanTexts): MemberPlan | undefined {
  const { planKind, planLength, planUnit, planUses, planGoodFor } = texts;
  if (planKind === '') return undefined;
  if (planKind === 'none') return { kind: planKind };
  return {
    kind: planKind,
    unit: planUnit || undefined,
    length: planUnit ? countIn(planLength) : undefined,
    uses: planUses.trim() ? countIn(planUses) : undefined,
    goodFor: planGoodFor.trim(),
  };
}
