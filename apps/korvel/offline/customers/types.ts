import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import type { BranchOwned, Sender } from '@/apps/korvel/offline/store/branchOwned';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';

/** Another number or address beside the first ones, which stand in the customer itself. */
export interface CustomerContact {
  id: string;
  type: 'phone' | 'email';
  label?: string;
  value: string;
  createdAt: string;
}

export interface CustomerAddress {
  id: string;
  type: string;
  label?: string;
  addressLine?: string;
  city?: string;
  province?: string;
  postalCode?: string;
  country?: string;
  createdAt: string;
}

export interface CustomerTag {
  id: string;
  tag: string;
  createdAt: string;
}

/** Never edited. */
export interface CustomerNote {
  id: string;
  note: string;
  createdAt: string;
  createdBy?: string;
}

/** What a clinic knows of a customer beside. What doctors write stands in records of their own. */
export interface PatientDetails {
  sex?: string;
  /** A name or a link. */
  messengerProfile?: string;
  emergencyContactName?: string;
  emergencyContactPhone?: string;
  insuranceProvider?: string;
  insuranceMemberId?: string;
  insurancePlan?: string;
  /** "YYYY-MM-DD" */
  insuranceValidUntil?: string;
  insuranceAuthorizationNumber?: string;
  privacyNoticeAcceptedAt?: string;
}

/** Without a branch, every branch of the business sees them. */
export interface Customer extends BranchOwned {
  id: string;
  customerName: string;
  phone?: string;
  email?: string;
  birthday?: string;
  address?: string;
  /** Entered with the customer; what is added later stands in `remarks`. */
  notes?: string;
  priceTier?: 'retail' | 'wholesale';
  /** A store owner buys to sell again. */
  customerKind?: 'regular' | 'store_owner';
  businessName?: string;
  /** The name that stands on papers, where the customer is a firm. */
  legalName?: string;
  /** The number under which it pays taxes. */
  tin?: string;
  distributionAccessEnabled?: boolean;
  photoFileId?: string;
  photoMetadata?: { fileId?: string } & Record<string, unknown>;
  status?: 'active' | 'archived';
  contacts?: CustomerContact[];
  addresses?: CustomerAddress[];
  tags?: CustomerTag[];
  remarks?: CustomerNote[];
  patient?: PatientDetails;
  createdAt?: string;
  updatedAt?: string;
  createdBy?: string;
}

export type StoredCustomer = Customer & BusinessRecord;

/** A line of a customer's timeline. */
export interface CustomerEvent extends BusinessRecord {
  customerId: string;
  type: string;
  title: string;
  details?: Record<string, unknown>;
  createdAt: string;
  createdBy?: string;
}

/** The account of a customer who may owe the branch something. How much they owe, the account's lines say. */
export interface CreditAccountRecord extends BusinessRecord {
  branchId: string;
  customerId: string;
  /** Pesos. */
  creditLimit: number;
  /** "YYYY-MM-DD" */
  dueDate?: string;
  notes?: string;
  createdAt: string;
  createdBy?: string;
}

/** An account as people see it: with who owes, and how much. */
export interface CreditAccount extends CreditAccountRecord {
  customerName: string;
  customerPhone?: string;
  customerEmail?: string;
  /** Pesos. Below zero: two tills have both taken the last payment, or paid goods came back. */
  balance: number;
  lastActivityAt?: string;
}

/** One line of an account. Never changed: what was wrong is taken back by another line. */
export interface CreditTransaction extends BusinessRecord {
  branchId: string;
  creditAccountId: string;
  customerId: string;
  /** A return takes from the debt without money: goods came back, or their sale was voided. */
  type: 'charge' | 'payment' | 'return';
  /** Pesos, above zero. */
  amount: number;
  description: string;
  paymentMethod?: PaymentMethodKey;
  paymentNotes?: string;
  sourceType?: 'pos_sale' | 'manual' | 'remittance_variance';
  /** The cause of the line: for one cause there is one line. */
  sourceId?: string;
  referenceNumber?: string;
  occurredOn?: string;
  location?: string;
  /** When utang that was written down by hand is due, and when that from before was. */
  dueDate?: string;
  dueBefore?: string;
  /** The money in the drawer. */
  remittanceCollectionId?: string;
  createdAt: string;
  createdBy?: string;
  sentBy?: Sender;
}

export interface CreditSettings {
  /** Pesos. */
  defaultCreditLimit: number;
  creditTermDays: number;
  allowPartialPayments: boolean;
  lateFeePercent: number;
  smsReminderTemplate: string;
  emailReminderSubject: string;
  emailReminderTemplate: string;
}
