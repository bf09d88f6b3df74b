import type {
  MembershipPlan,
  ProgramConfiguration,
  ProgramKind,
} from '@/apps/korvel/offline/customers/loyaltyRecords';
import { statusOfCard } from '@/apps/korvel/services/customers/valuePrograms';
import type { ClosedBranch } from '@/apps/public/kit/Closed';
import { askCloud, NoAnswer, Refused } from '@/apps/public/kit/cloud';
import { roundMoney } from '@/platform/values/money';

// Customers see this of themselves. Their link is the only key: the cloud decides by it what they see and do.

export interface Claim {
  id: string;
  program_type: ProgramKind | null;
  reward_name: string;
  claim_code: string;
  requirement: number;
  status: string;
  expires_at: string;
}

export interface ProgramCard {
  id: string;
  kind: ProgramKind;
  name: string;
  status: string;
  current_value: number;
  joined_at: string;
  expires_at: string | null;
  configuration: ProgramConfiguration;
  membership_plan_label: string | null;
  membership_duration_value: number | null;
  membership_duration_unit: 'weeks' | 'months' | 'years' | null;
  requested_membership_plan_label: string | null;
  claims: Claim[];
}

export type PaymentMethod = 'counter_cash' | 'gcash' | 'maya';

export interface Credit {
  account: {
    balance: number;
    credit_limit: number;
    due_date: string | null;
    payment_options: Partial<Record<string, string | boolean | null>>;
  };
  transactions: Array<{
    id: string;
    type: 'charge' | 'payment';
    amount: number;
    description: string;
    created_at: string;
  }>;
  payment_requests: Array<{
    id: string;
    amount: number;
    payment_method: PaymentMethod;
    payment_reference: string | null;
    status: 'pending' | 'approved' | 'rejected';
    review_note: string | null;
    created_at: string;
  }>;
}

export interface Reward {
  id: string;
  reward_name: string;
  description: string | null;
  points_cost: number;
  claimable: boolean;
}

interface Loyalty {
  business_name: string;
  business_vertical: string;
  logo_url?: string | null;
  public_label: string;
  points_balance: number;
  available_to_claim: number;
  rewards: Reward[];
  claims: Claim[];
}

export interface PublicCustomerCard extends Loyalty {
  programs: ProgramCard[];
  credit?: Credit;
  /** The shop where a store owner orders wholesale. */
  store?: { slug: string; displayName: string };
}

/** Answers what is left to pay once the shop has seen the payments that it was told of. */
export const leftToPay = ({ account, payment_requests: requests }: Credit): number =>
  roundMoney(
    requests.reduce(
      (left, { status, amount }) => (status === 'pending' ? left - amount : left),
      account.balance,
    ),
  );

/** Null for a link that opens nothing. */
export async function lookUpCard(token: string): Promise<PublicCustomerCard | null> {
  const ask = <Answer>(name: string) =>
    askCloud<Answer | null>(`korvel_public_${name}_lookup`, { p_public_token: token });
  // Without an answer nobody knows whether there is utang: a card that shows none would say that it is paid.
  const unlessUnknown = (error: Error) => {
    if (error instanceof NoAnswer) throw error;
    return null;
  };
  const [loyalty, value, store, credit] = await Promise.all([
    ask<Loyalty>('loyalty'),
    ask<Pick<PublicCustomerCard, 'programs'>>('customer_value_card').catch(unlessUnknown),
    ask<NonNullable<PublicCustomerCard['store']>>('distribution_access').catch(() => null),
    ask<Credit>('customer_credit').catch(unlessUnknown),
  ]);
  if (!loyalty) return null;
  return {
    ...loyalty,
    programs: (value?.programs ?? []).map((card) => ({
      ...card,
      status: statusOfCard(card.status, card.expires_at),
      // Points that wait for a reward at the counter buy no other one.
      current_value: card.kind === 'points' ? loyalty.available_to_claim : card.current_value,
    })),
    store: store ?? undefined,
    credit: credit?.account ? credit : undefined,
  };
}

/**
 * The sentences for refusals, by a code in them, or as the cloud says them: what stands here has its Filipino
 * on the page.
 */
type Sentences = Readonly<Record<string, string>>;

/** Said when the line is up: what was asked may have arrived all the same. */
const NO_ANSWER = 'No answer came. Press again when you are connected: it counts only once.';

/** Says a refusal as a person would. */
async function plainly<Answer>(
  asked: Promise<Answer>,
  offline: string,
  sentences: Sentences = {},
): Promise<Answer> {
  try {
    return await asked;
  } catch (error) {
    if (error instanceof NoAnswer) throw new NoAnswer(navigator.onLine ? NO_ANSWER : offline);
    const { message } = error as Error;
    const known = Object.entries(sentences).find(([code]) => message.includes(code));
    throw new Refused(known ? known[1] : message.replaceAll('_', ' '));
  }
}

const CLAIM_REFUSALS: Sentences = {
  membership_duration_requirement_not_met:
    'This benefit requires a longer membership plan. Choose an eligible plan first.',
  benefit_already_used: 'You have used this benefit already.',
  requirement_not_met: 'You need more points or stamps for this reward.',
  not_enough_points: 'You need more points or stamps for this reward.',
  not_available: 'This reward is no longer offered.',
  program_not_active: 'This card is not active.',
};

export const claimReward = (token: string, rewardId: string): Promise<Claim> =>
  plainly(
    askCloud('korvel_public_claim_loyalty_reward', { p_public_token: token, p_reward_id: rewardId }),
    'Connect to the internet to claim this reward.',
    CLAIM_REFUSALS,
  );

export const claimProgramReward = (token: string, programId: string, itemId: string): Promise<Claim> =>
  plainly(
    askCloud('korvel_public_claim_customer_program_reward', {
      p_public_token: token,
      p_program_id: programId,
      p_catalog_item_id: itemId,
    }),
    'Connect to claim this reward.',
    CLAIM_REFUSALS,
  );

export interface CreditPayment {
  amount: number;
  method: PaymentMethod;
  reference: string;
  /** A picture as its own address. */
  proof: string;
}

export const submitCreditPayment = (token: string, { amount, method, reference, proof }: CreditPayment) =>
  plainly(
    askCloud('korvel_public_submit_credit_payment', {
      p_public_token: token,
      p_amount: amount,
      p_payment_method: method,
      p_payment_reference: reference.trim() || null,
      p_proof_data_url: proof || null,
    }),
    'Connect to submit this payment.',
    {
      payment_amount_invalid: 'Enter an amount no greater than the current utang balance.',
      payment_known: 'You have sent this reference number already.',
      proof_required: 'Enter the payment reference and attach a proof screenshot.',
      proof_invalid: 'Use a JPG, PNG, or WebP proof image under 1.5 MB.',
      'earlier payments': 'Your earlier payments are still being checked.',
    },
  );

/** Whether the shop has been told of it already: the answer to that may have got lost. */
export const isKnownPayment = (credit: Credit | undefined, { amount, method, reference }: CreditPayment) =>
  credit?.payment_requests.some(
    (known) =>
      known.status !== 'rejected' &&
      known.payment_method === method &&
      roundMoney(known.amount) === roundMoney(amount) &&
      (method === 'counter_cash' ? known.status === 'pending' : known.payment_reference === reference.trim()),
  ) ?? false;

export interface PlanPayment {
  method: string;
  reference: string;
}

export const requestMembershipPlan = (
  token: string,
  programId: string,
  { id }: Pick<MembershipPlan, 'id'>,
  { method, reference }: PlanPayment,
) =>
  plainly(
    askCloud('korvel_public_choose_membership_plan', {
      p_public_token: token,
      p_program_id: programId,
      p_plan_id: id,
      p_payment_method: method,
      p_payment_reference: reference.trim() || null,
    }),
    'Connect before choosing a membership plan.',
    {
      pass_not_found: 'Refresh this customer card and try again.',
      membership_plan_not_available:
        'That membership plan is no longer available. Refresh and choose another.',
      membership_payment_reference_required: 'Enter the QR payment reference.',
    },
  );

export interface PublicRegistrationPortal {
  businessName: string;
  businessVertical: string;
  logoUrl?: string | null;
  programs: Array<{ id: string; kind: ProgramKind; name: string; configuration: ProgramConfiguration }>;
}

export const lookUpPortal = (token: string): Promise<PublicRegistrationPortal | ClosedBranch | null> =>
  askCloud('korvel_public_reward_registration_lookup', { p_public_token: token });

/** A link that nobody guesses, as the cloud makes them: older phones make none by themselves. */
export function newPass(): string {
  const parts = crypto.getRandomValues(new Uint8Array(16));
  parts[6] = ((parts[6] ?? 0) & 0x0f) | 0x40;
  parts[8] = ((parts[8] ?? 0) & 0x3f) | 0x80;
  const hex = Array.from(parts, (part) => part.toString(16).padStart(2, '0')).join('');
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

export interface Registration {
  /** The key of the link that the new card gets: whoever asks again, because no answer came, has one card. */
  pass: string;
  name: string;
  email: string;
  phone: string;
  programIds: readonly string[];
  payment: PlanPayment;
}

/** Everybody gets a new card, whoever had that number before: the answer tells nothing of anybody else. */
export async function register(
  portal: string,
  { pass, name, email, phone, programIds, payment }: Registration,
): Promise<string> {
  const answer = await plainly(
    askCloud<{ publicPassToken?: string }>('korvel_public_register_customer_rewards', {
      p_public_token: portal,
      p_customer_name: name.trim(),
      p_email: email.trim() || null,
      p_phone: phone.trim() || null,
      p_program_ids: programIds,
      p_membership_payment_method: payment.method || null,
      p_membership_payment_reference: payment.reference.trim() || null,
      p_pass_token: pass,
    }),
    'Registration requires an internet connection.',
    {
      portal_not_found: 'Ask the business for a fresh customer registration QR.',
      'phone number or': 'Enter your phone number or e-mail address.',
      'people are joining': 'Too many people are joining right now. Please ask at the counter.',
    },
  );
  if (answer.publicPassToken) return answer.publicPassToken;
  throw new Refused(
    'Your registration was saved, but the customer card link was not created. Please ask the business to refresh the registration QR.',
  );
}
