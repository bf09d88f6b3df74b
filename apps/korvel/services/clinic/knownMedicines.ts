import type { Prescription } from '@/apps/korvel/offline/clinic/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { searchForm } from '@/platform/values/searchForm';
import { type OfPatient, pageOfRecords } from './medicalRecords';

/** A medicine with how it is taken, as somebody has written it before. Nobody's name goes with it. */
export type KnownMedicine = Pick<
  Prescription,
  'medication' | 'strength' | 'dosage' | 'frequency' | 'duration' | 'instructions'
>;

const READ = 300;

export const medicineOf = (written: KnownMedicine): KnownMedicine => {
  const { medication, strength, dosage, frequency, duration, instructions } = written;
  return { medication, strength, dosage, frequency, duration, instructions };
};

const sameOf = ({ medication, strength, dosage, frequency }: KnownMedicine) =>
  [medication, strength, dosage, frequency].map((text) => searchForm(text)).join('|');

/**
 * Picks the medicines written most often, each way of taking them once. Instructions and days are those of
 * the last time.
 */
function commonest(written: readonly KnownMedicine[], typed: string, most = 5): KnownMedicine[] {
  const text = searchForm(typed);
  const counted = new Map<string, { medicine: KnownMedicine; count: number }>();
  for (const each of written) {
    if (!searchForm(each.medication).includes(text)) continue;
    const known = counted.get(sameOf(each));
    if (known) known.count += 1;
    else counted.set(sameOf(each), { medicine: medicineOf(each), count: 1 });
  }
  return [...counted.values()]
    .sort((a, b) => b.count - a.count)
    .slice(0, most)
    .map(({ medicine }) => medicine);
}

/** Finds medicines that were written here before and begin like what is typed. */
export async function knownMedicines(branch: BranchScope, typed: string): Promise<KnownMedicine[]> {
  const { records } = await pageOfRecords(
    { ...branch, kind: 'prescription', titled: typed },
    { limit: READ },
  );
  return commonest(records, typed);
}

const ofPatient = async ({ patientId, ...branch }: OfPatient) =>
  (await pageOfRecords({ ...branch, patientId, kind: 'prescription' }, { limit: READ })).records;

const isSameSheet = (one: Prescription, other: Prescription) =>
  one.issuedAt === other.issuedAt && one.providerId === other.providerId;

/**
 * Reads what the same person wrote for the same patient on that day, in that order. A medicine that was
 * written twice stands there once: a pharmacy would hand it out twice.
 */
export async function sheetOf(written: Prescription): Promise<Prescription[]> {
  const { businessId, branchId, patientId } = written;
  const all = await ofPatient({ businessId, branchId, patientId });
  const sheet = all.filter((each) => isSameSheet(each, written)).reverse();
  return [...new Map(sheet.map((each) => [sameOf(each), each])).values()];
}

/** The last paper that the patient was given. */
export async function lastSheetOf(patient: OfPatient): Promise<Prescription[]> {
  const [last] = await ofPatient(patient);
  return last ? sheetOf(last) : [];
}
