import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';

export interface LoyaltyEarnRule {
  /** Pesos of a step. */
  spendAmount: number;
  /** The points for each full step. */
  points: number;
  currency: 'PHP';
}

/** A line of what a customer has collected. Never changed: what was wrong is reversed by another line. */
export interface LoyaltyEntry extends BusinessRecord {
  customerId: string;
  /** Whose stamps they are. Absent: points, which hold in the whole business. */
  programId?: string;
  transactionId?: string;
  sourceLoyaltyId?: string;
  action: 'earned' | 'redeemed' | 'reversed';
  pointsDelta: number;
  /** The worth of the points in pesos. */
  pointsValue?: number;
  reason?: string;
  ruleSnapshot?: { earnRule?: LoyaltyEarnRule; redeemRule?: Record<string, unknown> };
  metadata?: Record<string, unknown>;
  createdAt: string;
  createdBy?: string;
}

export type ProgramKind = 'points' | 'punch' | 'membership';

/** A reward that a card gives. */
export interface RewardCatalogItem {
  id: string;
  name: string;
  description?: string;
  icon: string;
  rewardType: 'discount' | 'product' | 'service' | 'benefit';
  /** In points or stamps. */
  requirement: number;
  discountKind?: 'fixed' | 'percentage';
  discountAmount?: number;
  /** Id, SKU or exact name of the free item. */
  posItemReference?: string;
  membershipDurationRequirement?: { value: number; unit: 'weeks' | 'months' | 'years' };
  usage: 'unlimited' | 'once' | 'per_visit' | 'monthly' | 'annually';
  active: boolean;
}

export interface MembershipPlan {
  id: string;
  label: string;
  cycle: 'weekly' | 'monthly' | 'quarterly' | 'semiannual' | 'annual';
  price: number;
  durationMonths: number;
}

/** The settings of all kinds of cards; each kind has its own part of them. */
export interface ProgramConfiguration {
  catalog?: RewardCatalogItem[];
  validityMonths?: number;
  // A points card
  spendAmount?: number;
  pointsEarned?: number;
  expirationDays?: number;
  bonusMultiplier?: number;
  // A punch card
  targetCount?: number;
  metric?: 'visits' | 'purchases' | 'specific_item' | 'specific_service';
  qualifyingReference?: string;
  rewardLabel?: string;
  rewardMessage?: string;
  terms?: string;
  rewardType?: string;
  // A membership
  billingCycle?: MembershipPlan['cycle'];
  feeAmount?: number;
  plans?: MembershipPlan[];
  benefits?: string[];
  paymentMethods?: Array<'counter_cash' | 'qr_payment'>;
  paymentInstructions?: string;
  paymentQrImageUrl?: string;
}

/** A card that a branch offers: at most one of each kind. */
export interface RewardProgram extends BusinessRecord {
  branchId: string;
  kind: ProgramKind;
  name: string;
  enabled: boolean;
  publicRegistrationEnabled: boolean;
  configuration: ProgramConfiguration;
}

/** The card that a customer holds. What is on it, the entries say. */
export interface ProgramEnrollment extends BusinessRecord {
  branchId: string;
  customerId: string;
  programId: string;
  cardNumber: string;
  status: 'active' | 'pending_payment' | 'declined' | 'expired';
  joinedAt: string;
  startsAt?: string;
  expiresAt?: string;
  paymentMethod?: 'counter_cash' | 'qr_payment';
  paymentReference?: string;
  paymentSubmittedAt?: string;
  reviewedAt?: string;
  /** When it was last paid for again. */
  renewedAt?: string;
  plan?: MembershipPlan;
  /** The plan that the customer asks for: it waits for the branch. */
  requestedPlan?: MembershipPlan;
  membershipPlanRequestedAt?: string;
}

/** A card of the training data: it stays on this device, and so does what is on it. */
export interface SampleCard extends ProgramEnrollment {
  customerName: string;
  currentValue: number;
}

/** Something that points buy, whatever cards there are. */
export interface LoyaltyReward extends BusinessRecord {
  rewardType: 'cash' | 'item' | 'service';
  rewardName: string;
  description?: string;
  pointsCost: number;
  cashValue?: number;
  referenceId?: string;
  referenceLabel?: string;
  status: 'active' | 'archived';
  createdAt: string;
}

/** A one-time code for a reward. Only the cloud makes and takes them. */
export interface RewardClaim extends BusinessRecord {
  branchId: string;
  customerId: string;
  enrollmentId?: string;
  programId?: string;
  programType?: ProgramKind;
  rewardId?: string;
  itemId?: string;
  rewardName: string;
  rewardType: string;
  claimCode: string;
  status: 'pending' | 'redeemed' | 'cancelled';
  requirement: number;
  /** The reward as it was when it was claimed, and the sale that gave it out. */
  snapshot?: Partial<RewardCatalogItem> & {
    posClaim?: {
      transactionId?: string;
      receiptNumber?: string;
      processedByName?: string;
      processedAt?: string;
    };
  };
  createdAt: string;
  expiresAt: string;
  redeemedAt?: string;
}

/** The link by which a customer sees their own card. */
export interface CustomerPass extends BusinessRecord {
  branchId: string;
  customerId: string;
  publicToken: string;
  createdAt: string;
}

/** The link by which customers join the cards of a branch themselves. */
export interface RegistrationPortal extends BusinessRecord {
  branchId: string;
  publicToken: string;
  status: 'active' | 'closed';
}

export interface MembershipBenefit {
  id: string;
  label: string;
  type: string;
  value?: string;
  enabled: boolean;
}

export type DurationType = 'monthly' | 'quarterly' | 'yearly' | 'lifetime';

/** A premium membership, sold at the counter. */
export interface MembershipRecord extends BusinessRecord {
  customerId: string;
  memberCode: string;
  tier: 'premium';
  /** The status as it was last set; the dates say what it comes to today. */
  status: 'active' | 'cancelled';
  startsAt: string;
  expiresAt?: string;
  benefits: {
    items: MembershipBenefit[];
    customerName: string;
    durationType: DurationType;
    feeAmount?: number;
    birthdayRewardMetadata?: Record<string, unknown>;
    businessLogoFileId?: string;
  };
  cancelledReason?: string;
  createdAt: string;
  createdBy?: string;
}

export interface MembershipEvent extends BusinessRecord {
  customerId: string;
  membershipRecordId: string;
  memberCode: string;
  action: 'created' | 'renewed' | 'cancelled' | 'qr_verified';
  statusAfter: string;
  startsAt: string;
  expiresAt?: string;
  reason?: string;
  details?: Record<string, unknown>;
  createdAt: string;
  createdBy?: string;
}
