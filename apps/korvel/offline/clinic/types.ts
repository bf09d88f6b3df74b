import type { Sender } from '@/apps/korvel/offline/store/branchOwned';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';

interface OfBranch extends BusinessRecord {
  branchId: string;
  createdAt: string;
}

/** "09:00", by the clock on the clinic's wall. */
export type ClockTime = string;
/** "2026-03-02" */
export type Day = string;

export interface WorkingHours {
  /** 0 is Sunday. */
  weekday: number;
  startsAt: ClockTime;
  endsAt: ClockTime;
}

/** A doctor, therapist, or whoever else sees patients. */
export interface Provider extends OfBranch {
  displayName: string;
  title?: string;
  email?: string;
  phone?: string;
  /** The account that they sign in with: it sees whom they were booked with. Without one nobody does. */
  userId?: string;
  serviceIds: string[];
  /** The fee for each service, in pesos: in place of the service's own price. */
  professionalFees: Record<string, number>;
  availability: WorkingHours[];
  /** Printed below their name on prescriptions. */
  licenseNumber?: string;
  taxReceiptNumber?: string;
  narcoticsLicenseNumber?: string;
  active: boolean;
}

export const TEMPLATE_KINDS = [
  'diagnosis',
  'laboratory_result',
  'medical_certificate',
  'referral',
  'prescription',
  'consent',
  'custom',
] as const;
export type TemplateKind = (typeof TEMPLATE_KINDS)[number];

export const TEMPLATE_FIELD_TYPES = [
  'text',
  'long_text',
  'number',
  'date',
  'choice',
  'yes_no',
  'table',
  'signature',
  'attachment',
  'instructions',
] as const;
export type TemplateFieldType = (typeof TEMPLATE_FIELD_TYPES)[number];

export interface TemplateField {
  id: string;
  label: string;
  type: TemplateFieldType;
  required: boolean;
  /** The choices, for a field where people choose. */
  options?: string[];
}

export interface ClinicalTemplate extends OfBranch {
  name: string;
  kind: TemplateKind;
  version: number;
  fields: TemplateField[];
  headerText?: string;
  footerText?: string;
  active: boolean;
  archivedAt?: string;
}

/** Nobody is booked then. */
export interface BlockedTime extends OfBranch {
  date: Day;
  startTime: ClockTime;
  endTime: ClockTime;
  /** Absent: everybody. */
  providerId?: string;
  providerName?: string;
  reason?: string;
}

export const RESOURCE_KINDS = ['room', 'chair', 'bed', 'equipment', 'other'] as const;

/** Taken for the whole visit. */
export interface ClinicResource extends OfBranch {
  name: string;
  kind: (typeof RESOURCE_KINDS)[number];
  active: boolean;
}

export const WAITING_PRIORITIES = ['normal', 'priority', 'urgent'] as const;

/**
 * Somebody waits for an opening, or has asked for a time. That it was booked, the visit says which names it. Its own status says
 * only what nobody else knows.
 */
export interface VisitRequest extends OfBranch {
  kind: 'waitlist' | 'booking';
  patientId?: string;
  patientName: string;
  patientPhone?: string;
  serviceIds: string[];
  serviceNames: string[];
  providerId?: string;
  providerName?: string;
  /** The wanted period; of a booking request, its day twice. */
  from: Day;
  until: Day;
  startTime?: ClockTime;
  priority?: (typeof WAITING_PRIORITIES)[number];
  note?: string;
  /** The way by which the request came, with underscores. */
  source?: string;
  /** Closed by the desk, or declined. */
  closedAt?: string;
  intakeCompletedAt?: string;
}

export type BillingStatus = 'unpaid' | 'partially_paid' | 'paid' | 'voided';

/** A visit's bill as a statement lists it. */
export interface ListedBill {
  /** The visit's. */
  id: string;
  /** The number on the visit's receipts. */
  invoiceNumber: string;
  serviceNames: readonly string[];
  amount: number;
  /** The paid part, without what still stands on somebody's utang. */
  amountPaid: number;
  balance: number;
  status: BillingStatus;
  issuedAt: string;
}

/** A statement of their bills that a patient was handed: all that stands on it, as it was then. */
export interface BillingStatement extends OfBranch {
  patientId: string;
  from: Day;
  until: Day;
  to: { displayName: string; phone?: string; email?: string };
  bills: readonly ListedBill[];
  uncharged?: number;
  otherUtang?: number;
}

/** When the clinic is open. Its id is the branch's. */
export interface ClinicHours extends BusinessRecord {
  branchId: string;
  opensAt: ClockTime;
  closesAt: ClockTime;
  slotMinutes: number;
  bufferMinutes: number;
  allowWalkIns: boolean;
}

/** Says how carefully a clinic's devices treat patients' data. Its id is the branch's. */
export interface ClinicPrivacyPolicy extends BusinessRecord {
  branchId: string;
  /** After so many minutes without a touch, 5 to 120, a session is over. */
  sessionTimeoutMinutes: number;
  maskSensitiveFields: boolean;
  exportRequiresManagerApproval: boolean;
  screenshotProtection: boolean;
  prohibitClinicalFreeText: true;
}

/** A note about a patient: written once, and never changed. */
interface Written extends OfBranch {
  patientId: string;
  providerId?: string;
  providerName?: string;
  /** The record whose place this one takes. */
  amendedFromId?: string;
  /** The first of all that have taken each other's place. */
  firstId?: string;
  /** Written by the cloud alone. */
  sentBy?: Sender;
}

/** One medicine. What was written for somebody on one day is one sheet of paper. */
export interface Prescription extends Written {
  kind: 'prescription';
  medication: string;
  strength?: string;
  dosage: string;
  frequency: string;
  duration?: string;
  instructions?: string;
  issuedAt: Day;
}

export type Answers = Record<string, string | readonly string[]>;

interface Filled {
  templateName: string;
  templateHeaderText?: string;
  templateFooterText?: string;
  fields: TemplateField[];
  answers: Answers;
}

/** A diagnosis or result, with its template as that was then. */
export interface ClinicResult extends Written, Filled {
  kind: 'result';
  templateId?: string;
  templateKind: TemplateKind;
  templateVersion: number;
  status: 'draft' | 'final';
  issuedAt: Day;
  finalizedAt?: string;
  finalizedByUserId?: string;
  signatureName?: string;
}

/** Given to a patient to fill in. */
export interface ClinicForm extends Written, Filled {
  kind: 'form';
  status: 'assigned' | 'submitted';
}

export interface PatientFile extends Written {
  kind: 'file';
  about: 'laboratory' | 'result' | 'form';
  fileName: string;
  mimeType: string;
  /** Bytes. */
  fileSize: number;
  note?: string;
  /** The hashes of its pieces, in order. */
  pieces: string[];
}

export type PatientRecord = Prescription | ClinicResult | ClinicForm | PatientFile;
export type PatientRecordKind = PatientRecord['kind'];

export type PatientAction =
  | 'document_added'
  | 'document_shared'
  | 'form_added'
  | 'form_answered'
  | 'prescription_added'
  | 'result_created'
  | 'result_finalized'
  | 'result_amended'
  | 'result_generated'
  | 'result_share_opened'
  | 'statement_generated'
  | 'patient_exported';

/** Who opened, changed or handed out what is kept of a patient. It names the record, and never what that says. */
export interface PatientEvent extends OfBranch {
  patientId: string;
  action: PatientAction;
  referenceId?: string;
  /** How it was handed out, or for which days. */
  detail?: string;
  /** The sender as this device knew them; the cloud writes who it really was. */
  by?: Sender;
}
