import type { TemplateFieldType, TemplateKind } from '@/apps/korvel/offline/clinic/types';
import type { KnownMedicine } from '@/apps/korvel/services/clinic/knownMedicines';

export const medicineName = ({ medication, strength }: KnownMedicine): string =>
  [medication, strength].filter(Boolean).join(' · ');

export const medicineUse = ({ dosage, frequency, duration }: KnownMedicine): string =>
  [dosage, frequency, duration].filter(Boolean).join(' · ');

export const TEMPLATE_KIND_LABELS: Readonly<Record<TemplateKind, string>> = {
  diagnosis: 'Diagnosis',
  laboratory_result: 'Laboratory result',
  medical_certificate: 'Medical certificate',
  referral: 'Referral',
  prescription: 'Prescription',
  consent: 'Consent',
  custom: 'Other document',
};

export const FIELD_TYPE_LABELS: Readonly<Record<TemplateFieldType, string>> = {
  text: 'Short text',
  long_text: 'Long text',
  number: 'Number',
  date: 'Date',
  choice: 'Choice',
  yes_no: 'Yes / no',
  table: 'Table of values',
  signature: 'Signature',
  attachment: 'Attachment',
  instructions: 'Instructions',
};
