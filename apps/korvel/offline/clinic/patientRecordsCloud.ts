import type { BranchEpochs, UploadAnswer } from '@/apps/korvel/offline/store/kindOptions';
import { isConnectionLost } from '@/apps/korvel/offline/store/uploadFailures';
import { sendEntries } from '@/apps/korvel/offline/sync/sendEntries';
import { sendPieces } from './patientFilePlace';
import type { PatientEvent, PatientRecord } from './types';

const rowOf = ({ id, businessId: _, branchId, updatedAt, ...record }: PatientRecord | PatientEvent) => ({
  id,
  changes: { branch_id: branchId, updated_at: updatedAt, record },
});

/** A record follows the last piece of its file: what others see is whole. One that can't be read here holds up nobody else. */
export async function sendPatientRecords(
  records: readonly PatientRecord[],
  epochs: BranchEpochs,
  sittings?: string,
): Promise<UploadAnswer> {
  const refused = new Map<string, unknown>();
  for (const record of records) {
    if (record.kind !== 'file') continue;
    try {
      await sendPieces(record);
    } catch (failure) {
      if (isConnectionLost(failure)) throw failure;
      refused.set(record.id, failure);
    }
  }
  const whole = records
    .filter(({ id }) => !refused.has(id))
    .map(({ sentBy: _, ...record }) => rowOf(record as PatientRecord));
  if (whole.length > 0) {
    const values = {
      p_business_id: records[0]?.businessId,
      p_table: 'korvel_patient_records',
      p_records: whole,
      p_epochs: epochs,
    };
    await sendEntries('korvel_write_records', values, { of: records[0], sittings });
  }
  return { refused };
}

/** Sends events through a procedure: whoever leaves them may not be one who reads them. */
export async function sendEvents(
  events: readonly PatientEvent[],
  epochs: BranchEpochs,
  sittings?: string,
): Promise<UploadAnswer> {
  const values = { p_business_id: events[0]?.businessId, p_events: events.map(rowOf), p_epochs: epochs };
  await sendEntries('korvel_record_patient_events', values, { of: events[0], sittings });
  return {};
}
