import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import type { Access, KindOptions } from '@/apps/korvel/offline/store/kindOptions';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { searchForm } from '@/platform/values/searchForm';
import { clinicRights } from './clinicRights';
import { forgetPatientFile } from './patientFilePlace';
import { sendEvents, sendPatientRecords } from './patientRecordsCloud';
import type {
  BillingStatement,
  BlockedTime,
  ClinicalTemplate,
  ClinicHours,
  ClinicPrivacyPolicy,
  ClinicResource,
  PatientEvent,
  PatientRecord,
  Provider,
  VisitRequest,
} from './types';

type Rights = Pick<Access, 'add' | 'change' | 'remove'>;

/** A few dozen of each, which the whole clinic works with. */
const ofClinic = <R extends BusinessRecord>(
  name: string,
  rights: Rights,
  {
    patient,
    ...more
  }: Partial<Pick<KindOptions<R>, 'columns' | 'indexes' | 'survivesReset' | 'isWritten'>> &
    Pick<Access, 'patient'> = {},
) =>
  declareRecords<R>({
    ...more,
    name,
    domains: ['clinic'],
    access: { ...readers.clinic, ...rights, patient },
    cloud: wholeRecord({ table: `korvel_${name}` }),
  });

const byWhoSetsHours: Rights = {
  add: [clinicRights.setHours],
  change: [clinicRights.setHours],
  remove: [clinicRights.setHours],
};
const lasting = { survivesReset: true };

export const providers = ofClinic<Provider>(
  'providers',
  { ...byWhoSetsHours, remove: [] },
  {
    ...lasting,
    columns: { name: ({ displayName }) => searchForm(displayName), user_id: ({ userId }) => userId },
  },
);

export const clinicalTemplates = ofClinic<ClinicalTemplate>(
  'clinical_templates',
  { add: [clinicRights.records], change: [clinicRights.records], remove: [] },
  lasting,
);

export const clinicResources = ofClinic<ClinicResource>(
  'clinic_resources',
  { ...byWhoSetsHours, remove: [] },
  lasting,
);

export const clinicHours = ofClinic<ClinicHours>('clinic_hours', { ...byWhoSetsHours, remove: [] }, lasting);

/** A branch has one policy, with the branch's id. */
export const clinicPrivacyPolicies = ofClinic<ClinicPrivacyPolicy>(
  'clinic_privacy_policies',
  { add: ['settings.manage'], change: ['settings.manage'], remove: [] },
  lasting,
);

export const blockedTimes = ofClinic<BlockedTime>('blocked_times', byWhoSetsHours, {
  columns: { date: ({ date }) => date },
  indexes: ['branch_id, date'],
});

export const visitRequests = ofClinic<VisitRequest>(
  'visit_requests',
  { add: [clinicRights.manage], change: [clinicRights.manage], remove: [] },
  {
    patient: 'patient_id',
    columns: {
      kind: ({ kind }) => kind,
      is_open: ({ closedAt }) => !closedAt,
      created_at: ({ createdAt }) => createdAt,
    },
    indexes: ['branch_id, kind, created_at'],
  },
);

/** Everybody who sees the bills sees what was handed out of them. */
export const billingStatements = ofClinic<BillingStatement>(
  'billing_statements',
  { add: [clinicRights.view], change: [], remove: [] },
  {
    patient: 'patient_id',
    isWritten: 'once',
    columns: { patient: ({ patientId }) => patientId, created_at: ({ createdAt }) => createdAt },
    indexes: ['patient, created_at'],
  },
);

const titleOf = (record: PatientRecord): string => {
  if (record.kind === 'prescription') return record.medication;
  return record.kind === 'file' ? record.fileName : record.templateName;
};

const isFinal = (record: PatientRecord) => record.kind !== 'result' || record.status === 'final';

/** Prescriptions, results, forms and files: each is written once, and nobody can change or remove it, here or in the cloud. */
export const patientRecords = declareRecords<PatientRecord>({
  name: 'patient_records',
  isSearched: true,
  columns: {
    patient: ({ patientId }) => patientId,
    kind: ({ kind }) => kind,
    is_final: isFinal,
    /** All that have taken each other's place. */
    chain: ({ firstId, id }) => firstId ?? id,
    created_at: ({ createdAt }) => createdAt,
    search: (record) => searchForm(titleOf(record), record.providerName),
  },
  indexes: [
    'patient, kind, created_at',
    'branch_id, kind, created_at',
    // This index has what a list is narrowed by: what does not match is passed over without being read.
    'branch_id, created_at, kind, patient, search, chain, is_final',
    'chain, created_at, is_final',
  ],
  domains: ['patient_records'],
  isWritten: 'once',
  forgetBeside: async (record) => record.kind === 'file' && forgetPatientFile(record),
  access: {
    ...readers.patient_records,
    add: [clinicRights.records],
    change: [],
    remove: [],
    patient: 'patient_id',
  },
  cloud: {
    ...wholeRecord<PatientRecord>({ table: 'korvel_patient_records', order: 22 }),
    fromRow: (row) => ({
      ...wholeRecord<PatientRecord>({ table: '' }).fromRow(row),
      ...(row.sent_by ? { sentBy: row.sent_by as PatientRecord['sentBy'] } : {}),
    }),
    upload: sendPatientRecords,
  },
});

/** Who opened, changed or handed out what. Whoever may not read records leaves them as well. */
export const patientEvents = declareRecords<PatientEvent>({
  name: 'patient_events',
  columns: { patient: ({ patientId }) => patientId, created_at: ({ createdAt }) => createdAt },
  indexes: ['patient, created_at', 'branch_id, created_at'],
  domains: ['patient_records'],
  isWritten: 'once',
  access: { ...readers.patient_records, add: [], change: [], remove: [], patient: 'patient_id' },
  cloud: {
    ...wholeRecord<PatientEvent>({ table: 'korvel_patient_events', order: 25 }),
    upload: sendEvents,
  },
});
