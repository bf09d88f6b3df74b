import { patientRecords } from '@/apps/korvel/offline/clinic/clinicRecords';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type { PatientFile, PatientRecord } from '@/apps/korvel/offline/clinic/types';
import { canProveOwnPassword, isOwnPassword } from '@/apps/korvel/services/session/login/ownPassword';
import { OwnAccountNeeded, requireRight, whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { listOwnerBusinesses } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { rowsToCsv } from '@/platform/values/csvText';
import type { Billing } from './billings';
import { pageOfBillings } from './billings';
import { notePatientEvent, uploadStatusOf } from './medicalRecords';
import { shareClinicCsv } from './papers/handOut';
import type { Patient } from './patients';
import type { Visit } from './visit';
import { pageOfVisits } from './visits';

async function all<R>(page: (after: string | null) => Promise<{ records: R[]; next: string | null }>) {
  const records: R[] = [];
  for (let after: string | null = null; ; ) {
    const found: { records: R[]; next: string | null } = await page(after);
    records.push(...found.records);
    if (!found.next) return records;
    after = found.next;
  }
}

const visitRow = ({ date, startTime, id, lines, status }: Visit) => [
  'Visit',
  `${date} ${startTime}`,
  id,
  lines.map(({ serviceName }) => serviceName).join('; '),
  status,
];

const billingRow = ({ issuedAt, invoiceNumber, serviceNames, amount, status }: Billing) => [
  'Billing',
  issuedAt,
  invoiceNumber,
  `${serviceNames.join('; ')} - PHP ${amount.toFixed(2)}`,
  status,
];

function recordRow(record: PatientRecord): string[] {
  const { id, createdAt } = record;
  if (record.kind === 'prescription') {
    const { medication, strength = '', dosage, frequency, issuedAt } = record;
    const summary = [medication, strength, '-', dosage, frequency].filter(Boolean).join(' ');
    return ['Rx', issuedAt, id, summary, 'active'];
  }
  if (record.kind === 'file')
    return ['Document', createdAt, id, `${record.about}: ${record.fileName}`, uploadStatusOf(record)];
  return [record.kind === 'form' ? 'Form' : 'Result', createdAt, id, record.templateName, record.status];
}

const fileRow = ({ displayName }: Patient, file: PatientFile) => {
  const { fileName, mimeType, fileSize, createdAt } = file;
  return [displayName, fileName, mimeType, fileSize, createdAt, uploadStatusOf(file)];
};

/**
 * Makes the file that leaves the clinic with somebody: people who may not read medical records hand out
 * visits and bills alone.
 */
async function historyCsv(patient: Patient) {
  const { businessId, branchId, id: patientId } = patient;
  const branch = { businessId, branchId };
  const [visits, billings, records] = await Promise.all([
    all((after) => pageOfVisits({ ...branch, patientId }, { after, limit: 500 })),
    all((after) => pageOfBillings({ ...branch, patientId }, { after, limit: 500 })),
    (await whoMay(clinicRights.records))
      ? patientRecords.find(branch, { where: 'patient = ?', params: [patientId], order: 'created_at DESC' })
      : [],
  ]);
  const files = (records as readonly PatientRecord[]).filter(
    (record): record is PatientFile => record.kind === 'file',
  );
  const history = rowsToCsv(
    ['Patient', patient.displayName, '', '', ''],
    [
      ['Record Type', 'Date', 'Reference', 'Summary', 'Status'],
      ...visits.map(visitRow),
      ...billings.map(billingRow),
      ...records.map(recordRow),
    ],
  );
  const manifest = rowsToCsv(
    ['Patient', 'File', 'Type', 'Size Bytes', 'Added', 'Upload Status'],
    files.map((file) => fileRow(patient, file)),
  );
  return { text: `${history}\n\n"Attachment manifest"\n${manifest}`, files: files.length };
}

/**
 * A clinic that works without an account has no password anywhere: there the PIN alone stands before a file. Elsewhere whoever has
 * entered with four digits can't hand one out.
 */
export async function needsPassword(): Promise<boolean> {
  const { businessId, email, atMost } = await requireRight(clinicRights.view);
  if (await canProveOwnPassword()) return true;
  const own = (await listOwnerBusinesses()).find((business) => business.businessId === businessId);
  if (own && !own.ownerEmail) return false;
  if (email && !atMost) return true;
  throw new OwnAccountNeeded('Log in with your own account to do this.');
}

/**
 * Hands out a patient's history as a file, behind the user's own password and the branch's PIN: it can't be taken back. The trail
 * says who did it.
 */
export async function exportPatient(
  patient: Patient,
  given: { password: string; pin: string },
): Promise<void> {
  const { businessId, branchId, id: patientId, displayName } = patient;
  const branch = { businessId, branchId };
  if ((await needsPassword()) && !(await isOwnPassword(given.password))) {
    throw new UserActionError('Your account password did not match this device’s verified login.');
  }
  if (!(await hasVoidPin(branch))) {
    throw new UserActionError('Configure the Owner PIN in Settings before exporting patient records.');
  }
  if (!(await verifyVoidPin(given.pin, branch)).authorized) {
    throw new UserActionError('Manager approval failed.');
  }
  const { text, files } = await historyCsv(patient);
  await shareClinicCsv(`solvani-${displayName}-history-${philippineBusinessDate()}`, text);
  await notePatientEvent(
    { ...branch, patientId },
    { action: 'patient_exported', detail: `${files} attachment(s)` },
  );
}
