/*
 * Stores a snapshot of a patient's bills as it is handed out, and lists the snapshots again. The
 * record's id is computed from its content, which is how a repeat is recognised; the patient's
 * events still note each hand-out. Statement and event are written together, and the upload is
 * requested after that.
 */
import { billingStatements } from '@/apps/korvel/offline/clinic/clinicRecords';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type { BillingStatement } from '@/apps/korvel/offline/clinic/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { namedUuid } from '@/platform/values/namedUuid';
import { notePatientEvent, type OfPatient } from './medicalRecords';
import type { Statement } from './papers/billingStatement';

export const statementName = ({ from, until }: Pick<BillingStatement, 'from' | 'until'>): string =>
  `Billing Statement ${from} to ${until}.pdf`;

/** Kept as it goes out: what is paid later stands on the next one. Handed out twice, it is still one. */
export async function keepStatement(
  { patient, billings, uncharged = 0, otherUtang = 0, from, until, madeAt = new Date() }: Statement,
  detail: string,
): Promise<void> {
  await requireRight(clinicRights.view);
  const { businessId, branchId, id: patientId, displayName, phone, email } = patient;
  // Copies chosen fields in a fixed order, because their text goes into the id: a further field on
  // a billing must not make another statement.
  const bills = billings.map(
    ({ id, invoiceNumber, serviceNames, amount, amountPaid, balance, status, issuedAt }) => ({
      id,
      invoiceNumber,
      serviceNames,
      amount,
      amountPaid,
      balance,
      status,
      issuedAt,
    }),
  );
  const sums = JSON.stringify([bills, uncharged, otherUtang]);
  // A balance that goes from 300 to 0 changes the sums and with them the id, so a payment leads to
  // a new record.
  const id = namedUuid('billing statement', businessId, patientId, from, until, sums);
  const createdAt = madeAt.toISOString();
  await writeTogether(async (together) => {
    // A record that exists is left alone, with its first `createdAt` and the name and phone as
    // they were then.
    if (!(await billingStatements.get({ businessId }, id, together))) {
      const to = { displayName, phone, email };
      const statement = { id, businessId, branchId, patientId, from, until, to, bills };
      // Zero is stored as absent.
      const others = { uncharged: uncharged || undefined, otherUtang: otherUtang || undefined };
      const written = { createdAt, updatedAt: createdAt, ...others };
      await billingStatements.save([{ ...statement, ...written }], together);
    }
    await notePatientEvent(
      { businessId, branchId, patientId },
      { action: 'statement_generated', referenceId: id, detail },
      together,
    );
  });
  requestOperationalSync('customer');
}

const MOST = 100;

/** All that a patient was given, the latest first. */
export async function listStatements({ patientId, ...branch }: OfPatient): Promise<BillingStatement[]> {
  await requireRight(clinicRights.view);
  return billingStatements.find(branch, {
    where: 'patient = ?',
    params: [patientId],
    order: 'created_at DESC',
    limit: MOST,
  });
}
