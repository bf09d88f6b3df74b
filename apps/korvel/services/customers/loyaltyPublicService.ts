import { passNumberOf } from '@/apps/korvel/offline/customers/cardNumber';
import { customerPasses } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type {
  CustomerPass,
  MembershipPlan,
  ProgramConfiguration,
  ProgramKind,
} from '@/apps/korvel/offline/customers/loyaltyRecords';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudUuid } from '@/apps/korvel/offline/sync/cloudScope';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/operationalSyncSignal';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { KORVEL_WEB_APP_URL } from '@/apps/korvel/services/updates/addresses';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';
import { askCloud, type Refusals } from './customerCloud';

const LAST_LAUNCH_KEY = 'korvel:loyalty:last-public-launch:v1';

export interface PublicClaim {
  id: string;
  reward_name: string;
  claim_code: string;
  status: 'pending' | 'redeemed' | 'expired' | 'cancelled';
  expires_at: string;
}

export interface PublicProgramCard {
  id: string;
  kind: ProgramKind;
  name: string;
  card_number: string;
  status: string;
  current_value: number;
  expires_at: string | null;
  configuration: ProgramConfiguration;
  membership_plan_label: string | null;
  requested_membership_plan_label: string | null;
  claims: PublicClaim[];
}

export interface PublicCredit {
  account: {
    id: string;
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
    payment_method: 'counter_cash' | 'gcash' | 'maya';
    status: 'pending' | 'approved' | 'rejected';
    review_note: string | null;
    created_at: string;
  }>;
}

/** What a customer sees of themselves, as the cloud tells it. */
export interface PublicCustomerCard {
  business_name: string;
  business_vertical: string;
  public_label: string;
  points_balance: number;
  available_to_claim: number;
  rewards: Array<{
    id: string;
    reward_name: string;
    description: string | null;
    points_cost: number;
    claimable: boolean;
  }>;
  claims: PublicClaim[];
  programs: PublicProgramCard[];
  credit?: PublicCredit;
}

export interface PublicRegistration {
  businessName: string;
  businessVertical: string;
  programs: Array<{ id: string; kind: ProgramKind; name: string; configuration: ProgramConfiguration }>;
}

export interface RegistrationInput {
  publicToken: string;
  customerName: string;
  email?: string;
  phone?: string;
  programIds: readonly string[];
  membershipPaymentMethod?: 'counter_cash' | 'qr_payment';
  membershipPaymentReference?: string;
  /** With the program that it belongs to. */
  membershipPlan?: { programId: string; plan: MembershipPlan };
}

const PAYMENT_REFUSALS: Refusals = [
  ['payment_amount_invalid', 'Enter an amount no greater than the current utang balance.'],
  ['proof_required', 'Enter the payment reference and attach a proof screenshot.'],
  ['proof_invalid', 'Use a JPG, PNG, or WebP proof image under 1.5 MB.'],
];
const CLAIM_REFUSALS: Refusals = [
  [
    'membership_duration_requirement_not_met',
    'This benefit requires a longer membership plan. Choose an eligible plan first.',
  ],
  ['benefit_already_used', 'You have used this benefit already.'],
  ['requirement_not_met', 'You need more points or stamps for this reward.'],
  ['not_enough_points', 'You need more points or stamps for this reward.'],
  ['not_available', 'This reward is no longer offered.'],
  ['program_not_active', 'This card is not active.'],
];

const codeQr = (kind: string) => (code: string) => `ZANDORO:${kind}-CLAIM:${code.trim().toUpperCase()}`;

/** A customer's own page: whoever holds its link sees that customer's card, and nothing else. */
export const loyaltyPublicService = {
  /** Null where the app knows no address on the web. */
  buildUrl: (token: string): string | null =>
    KORVEL_WEB_APP_URL && `${KORVEL_WEB_APP_URL}/loyalty-check?pass=${encodeURIComponent(token)}`,

  cardNumber(token: string): string {
    const letters = passNumberOf(token);
    return `ZDR-${letters.slice(0, 4)}-${letters.slice(4, 8)}-${letters.slice(8)}`;
  },

  claimQrValue: codeQr('LOYALTY'),
  programClaimQrValue: codeQr('PROGRAM'),

  async getPass(
    { businessId, branchId }: BranchScope,
    customerId: string,
  ): Promise<CustomerPass | undefined> {
    const query = { where: 'customer = ?', params: [customerId], order: 'updated_at', limit: 1 };
    return (await customerPasses.find({ businessId, branchId }, query))[0];
  },

  /** The customer's pass in this branch, made when there is none. Its link works once this device was online. */
  async ensurePass(branch: BranchScope, customerId: string): Promise<CustomerPass> {
    const known = await loyaltyPublicService.getPass(branch, customerId);
    if (known) return known;
    await requireRight('customers.manage');
    const { businessId, branchId } = branch;
    const createdAt = new Date().toISOString();
    const pass: CustomerPass = {
      id: namedUuid('customer pass', branchId, customerId),
      businessId,
      branchId,
      customerId,
      publicToken: newUuid(),
      createdAt,
      updatedAt: createdAt,
    };
    const [saved = pass] = await customerPasses.save([pass]);
    requestOperationalSync('loyalty');
    return saved;
  },

  /** For somebody whose link has got into other hands: it leads nowhere as soon as this device was online. */
  async replacePass({ businessId, branchId }: BranchScope, customerId: string): Promise<CustomerPass> {
    await requireRight('customers.delete');
    const createdAt = new Date().toISOString();
    const pass: CustomerPass = {
      ...{ id: newUuid(), businessId, branchId, customerId, publicToken: newUuid() },
      ...{ createdAt, updatedAt: createdAt },
    };
    const branch = { businessId, branchId };
    const saved = await writeTogether(async (together) => {
      const query = { where: 'customer = ?', params: [customerId] };
      const old = await customerPasses.find(branch, query, together);
      await customerPasses.remove(
        branch,
        old.map(({ id }) => id),
        together,
      );
      return (await customerPasses.save([pass], together))[0] ?? pass;
    });
    requestOperationalSync('loyalty');
    return saved;
  },

  /** Null: nobody's pass. Fails when the cloud cannot be asked. */
  async lookup(token: string): Promise<PublicCustomerCard | null> {
    if (!isCloudUuid(token)) return null;
    const ask = <T>(name: string) =>
      askCloud<T | null>(
        `korvel_public_${name}_lookup`,
        { p_public_token: token },
        { offline: 'Connect to the internet to see your card.' },
      );
    const [card, value, credit] = await Promise.all([
      ask<Omit<PublicCustomerCard, 'programs'>>('loyalty'),
      ask<Pick<PublicCustomerCard, 'programs'>>('customer_value_card').catch(() => null),
      ask<PublicCredit>('customer_credit').catch(() => null),
    ]);
    if (!card) return null;
    return { ...card, programs: value?.programs ?? [], credit: credit?.account.id ? credit : undefined };
  },

  submitCreditPayment(payment: {
    publicToken: string;
    amount: number;
    paymentMethod: 'counter_cash' | 'gcash' | 'maya';
    paymentReference?: string;
    proofDataUrl?: string;
  }): Promise<unknown> {
    return askCloud(
      'korvel_public_submit_credit_payment',
      {
        p_public_token: payment.publicToken,
        p_amount: payment.amount,
        p_payment_method: payment.paymentMethod,
        p_payment_reference: payment.paymentReference?.trim() || null,
        p_proof_data_url: payment.proofDataUrl || null,
      },
      { offline: 'Connect to submit this payment.', refusals: PAYMENT_REFUSALS },
    );
  },

  claimProgramReward: (token: string, programId: string, itemId: string): Promise<PublicClaim> =>
    askCloud(
      'korvel_public_claim_customer_program_reward',
      { p_public_token: token, p_program_id: programId, p_catalog_item_id: itemId },
      { offline: 'Connect to claim this reward.', refusals: CLAIM_REFUSALS },
    ),

  claimReward: (token: string, rewardId: string): Promise<PublicClaim> =>
    askCloud(
      'korvel_public_claim_loyalty_reward',
      { p_public_token: token, p_reward_id: rewardId },
      { offline: 'Connect to the internet to claim this reward.', refusals: CLAIM_REFUSALS },
    ),

  async lookupPortal(token: string): Promise<PublicRegistration | null> {
    if (!isCloudUuid(token)) return null;
    const offline = 'Registration requires an internet connection.';
    return askCloud('korvel_public_reward_registration_lookup', { p_public_token: token }, { offline });
  },

  /** Answers the token of the new customer's pass. */
  async register(input: RegistrationInput): Promise<string> {
    const offline = 'Registration requires an internet connection.';
    const { publicPassToken: token } = await askCloud<{ publicPassToken: string }>(
      'korvel_public_register_customer_rewards',
      {
        p_public_token: input.publicToken,
        p_customer_name: input.customerName.trim(),
        p_email: input.email?.trim() || null,
        p_phone: input.phone?.trim() || null,
        p_program_ids: input.programIds,
        p_membership_payment_method: input.membershipPaymentMethod ?? null,
        p_membership_payment_reference: input.membershipPaymentReference?.trim() || null,
      },
      { offline },
    );
    if (input.membershipPlan) {
      const { programId, plan } = input.membershipPlan;
      // The card is there by now, and whoever asks twice gets no second one: the plan can be chosen on it.
      await loyaltyPublicService
        .requestMembershipPlan(token, programId, plan.id, input)
        .catch(() => undefined);
    }
    return token;
  },

  requestMembershipPlan: (
    token: string,
    programId: string,
    planId: string,
    payment: Pick<RegistrationInput, 'membershipPaymentMethod' | 'membershipPaymentReference'>,
  ): Promise<unknown> =>
    askCloud(
      'korvel_public_choose_membership_plan',
      {
        p_public_token: token,
        p_program_id: programId,
        p_plan_id: planId,
        p_payment_method: payment.membershipPaymentMethod ?? 'counter_cash',
        p_payment_reference: payment.membershipPaymentReference?.trim() || null,
      },
      {
        offline: 'Connect before choosing a membership plan.',
        refusals: [
          [
            'membership_plan_not_available',
            'That membership plan is no longer available. Refresh and choose another.',
          ],
          ['membership_payment_reference_required', 'Enter the QR payment reference.'],
        ],
      },
    ),

  async rememberPublicPassLaunch(token: string): Promise<void> {
    if (isCloudUuid(token)) await keyValueStore.setItem(LAST_LAUNCH_KEY, token);
  },

  /** The customer's pass that this web app was installed for. */
  async getRememberedPublicPassLaunch(): Promise<string | null> {
    const token = await keyValueStore.getItem(LAST_LAUNCH_KEY).catch(() => null);
    return isCloudUuid(token) ? token : null;
  },
};
