import type { QuotedEquipment, QuotedTerms } from '@/apps/korvel/offline/orders/types';
import { createJsonStore, createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import { overDefaults } from '@/apps/korvel/offline/store/overDefaults';
import type { HistoryColumnKey } from './papers/historyHtml';

export interface ReceivableReminderPreference {
  automaticEmail: boolean;
  automaticText: boolean;
  daysBeforeDue: number;
  savedAt: string;
}

const REMINDER_DEFAULTS = { automaticEmail: false, automaticText: false, daysBeforeDue: 0, savedAt: '' };
const REMINDERS = 'plenbo.receivable-reminders.v1:';

export const receivableReminders = createJsonStoreFamily<ReceivableReminderPreference>({
  prefix: REMINDERS,
  keyOf: (businessId, branchId) => `${REMINDERS}${businessId}:${branchId}`,
  defaults: () => REMINDER_DEFAULTS,
  normalize: (value) => overDefaults(REMINDER_DEFAULTS, value),
});

// Texts that a branch writes again and again. What was saved last stands first.

export interface QuotationTermsTemplate {
  id: string;
  name: string;
  terms: Pick<QuotedTerms, 'paymentTerms' | 'completionSchedule' | 'warrantyNotes' | 'customerVisibleNotes'>;
  savedAt: string;
}

export interface EquipmentPreset extends Omit<QuotedEquipment, 'repairDate'> {
  id: string;
  name: string;
  type: string;
  savedAt: string;
}

/** Drawn once, for whoever signs many papers. */
export interface PlenboSavedSignature {
  id: string;
  branchId: string;
  name: string;
  title?: string;
  /** A data address. */
  signatureFileRef: string;
  createdAt: string;
  updatedAt: string;
}

const asList =
  <T>(isOne: (value: T) => boolean) =>
  (value: unknown) =>
    Array.isArray(value) ? (value as T[]).filter((each) => each && isOne(each)) : [];

const ofBranches = <T>(prefix: string, isOne: (value: T) => boolean) =>
  createJsonStoreFamily<readonly T[]>({
    prefix,
    keyOf: (branchId) => prefix + branchId,
    defaults: () => [],
    normalize: asList(isOne),
  });

export const termsOf = ofBranches<QuotationTermsTemplate>(
  'plenbo.quotation-terms-templates.v1:',
  ({ id, name, terms }) => Boolean(id && name && terms),
);

export const preparersOf = ofBranches<string>('plenbo.quotation-preparers.v1:', (name) => name.trim() !== '');

export const equipmentOf = ofBranches<EquipmentPreset>(
  'plenbo.quotation-equipment-presets.v1:',
  ({ id, name }) => Boolean(id && name),
);

export const servicePresets = createJsonStore<Readonly<Record<string, readonly string[]>>>({
  key: 'plenbo.quotation.service-presets.v1',
  defaults: () => ({}),
});

export const savedSignatures = createJsonStore<readonly PlenboSavedSignature[]>({
  key: 'plenbo.quotation.signature-library.v1',
  defaults: () => [],
  normalize: asList(({ id }) => Boolean(id)),
});

/** Which columns a customer's history is printed with. */
export interface PlenboHistoryPreset {
  id: string;
  name: string;
  columns: readonly HistoryColumnKey[];
  isDefault: boolean;
  createdAt: string;
}

export const historyOf = ofBranches<PlenboHistoryPreset>(
  'plenbo.history-columns.v1:',
  ({ id, columns }) => Boolean(id) && Array.isArray(columns),
);
