import type { Day, TemplateFieldType, TemplateKind } from '@/apps/korvel/offline/clinic/records';
import type { KnownMedicine } from '@/apps/korvel/services/clinic/knownMedicines';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { dateFormat } from '@/platform/values/dateFormat';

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
  text: 'Text',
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

const format = dateFormat('en-PH', {
  ...{ timeZone: 'Asia/Manila', month: 'short', day: 'numeric', year: 'numeric' },
});

/** "Mar 4, 1954" */
export const dayText = (day: Day): string =>
  /^\d{4}-\d{2}-\d{2}/.test(day) ? format.format(new Date(`${day.slice(0, 10)}T12:00:00+08:00`)) : day;

export const dayOf = (time: string): string => dayText(philippineBusinessDate(time));
