import { customers } from '@/apps/korvel/offline/customers/customerBook';
import type { Customer, PatientDetails, StoredCustomer } from '@/apps/korvel/offline/customers/types';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { readRows, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type Debt,
  OWES_NOTHING,
  owedBy,
  partsSeenHere,
} from '@/apps/korvel/services/customers/customerDebts';
import { type CustomerQuery, conditionOf } from '@/apps/korvel/services/customers/customerLists';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { debtParts } from '@/apps/korvel/services/customers/debtParts';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { phoneDigits } from '@/platform/values/phoneNumbers';
import { searchForm } from '@/platform/values/searchForm';
import { onlyPatientsOf } from './providers';
import { type Visit, visitOf } from './visit';

/** A customer, as a clinic speaks of them. Their utang, card and receipts are the same person's. */
export interface Patient extends PatientDetails, BranchScope {
  id: string;
  displayName: string;
  phone?: string;
  email?: string;
  birthDate?: string;
  address?: string;
  isArchived: boolean;
}

/**
 * Makes a patient of a customer, in the branch where they are treated: some customers are on file for all of
 * them.
 */
export const patientOf = (customer: Customer, branchId: string): Patient => ({
  ...customer.patient,
  id: customer.id,
  businessId: customer.businessId,
  branchId,
  displayName: customer.customerName,
  phone: customer.phone,
  email: customer.email,
  birthDate: customer.birthday,
  address: customer.address,
  isArchived: customer.status === 'archived',
});

export type PatientInput = BranchScope &
  PatientDetails &
  Partial<Pick<Patient, 'displayName' | 'phone' | 'email' | 'birthDate' | 'address'>> & {
    /** For a patient who is changed: what is not given stays. */
    id?: string;
    /** Somebody has looked: it is nobody of those who were shown. */
    isSomebodyElse?: true;
    createdBy?: string;
  };

/** Stored; or somebody is asked first whose number or name it is. */
export type SavedPatient =
  { patient: Patient; mayBe?: undefined } | { patient?: undefined; mayBe: Patient[] };

const blank = (text: string | undefined) => text?.trim() || undefined;

/** Finds other patients with this number; without one, with this name. Two patients who were taken for one have each other's medicine. */
async function whoElse({ businessId, branchId, id, phone, displayName }: PatientInput, together: Together) {
  const digits = phoneDigits(phone);
  const name = searchForm(displayName);
  const found = await customers.find(
    { businessId },
    {
      where: "status = 'active' AND branch_id IN ('', ?)",
      params: [branchId],
      search: digits || name,
      order: 'name',
      limit: 50,
    },
    together,
  );
  return found.filter(
    (each) =>
      each.id !== id &&
      (digits ? phoneDigits(each.phone) === digits : searchForm(each.customerName) === name),
  );
}

/**
 * Stores a patient. With the name and number of somebody on file it is them. With the number alone, or the name without any number,
 * it asks: "same person", and the caller goes on with that one, or "another", and it is saved again with `isSomebodyElse`. A child
 * has its mother's number. A change that leaves both alone asks nothing.
 */
export async function savePatient(input: PatientInput): Promise<SavedPatient> {
  await requireRight(
    ...(input.id ? (['customers.manage'] as const) : (['customers.add', 'pos.use'] as const)),
  );
  if (input.id && !(await getPatient(input, input.id))) throw new UserActionError('Customer was not found.');
  const provider = await onlyPatientsOf(input);
  return writeTogether(async (together): Promise<SavedPatient> => {
    const { businessId, branchId, id, createdBy, isSomebodyElse } = input;
    const known = id ? await customers.get({ businessId }, id, together) : undefined;
    const entered = { ...(known && patientOf(known, branchId)), ...input };
    const { phone, email, birthDate, address } = entered;
    const displayName = entered.displayName?.trim();
    if (!displayName) throw new UserActionError('Patient name is required.');
    const isSame =
      known &&
      phoneDigits(known.phone) === phoneDigits(phone) &&
      searchForm(known.customerName) === searchForm(displayName);
    const others = isSame || isSomebodyElse ? [] : await whoElse(entered, together);
    const otherIds = others.map((each) => each.id);
    const seen = provider && (await treatedBy(provider, input, otherIds, together));
    const namesake = others.find((each) => searchForm(each.customerName) === searchForm(displayName));
    if (namesake && phoneDigits(phone) && !known) return { patient: patientOf(namesake, branchId) };
    // A doctor is not asked about a patient of others: that would tell who is treated here, and by which number.
    const shown = others.filter((each) => !seen || seen.has(each.id));
    if (shown.length > 0) return { mayBe: shown.map((each) => patientOf(each, branchId)) };
    const fields = {
      customerName: displayName,
      phone: blank(phone),
      email: blank(email),
      birthday: blank(birthDate),
      address: blank(address),
      patient: {
        sex: blank(entered.sex),
        messengerProfile: blank(entered.messengerProfile),
        emergencyContactName: blank(entered.emergencyContactName),
        emergencyContactPhone: blank(entered.emergencyContactPhone),
        insuranceProvider: blank(entered.insuranceProvider),
        insuranceMemberId: blank(entered.insuranceMemberId),
        insurancePlan: blank(entered.insurancePlan),
        insuranceValidUntil: blank(entered.insuranceValidUntil),
        insuranceAuthorizationNumber: blank(entered.insuranceAuthorizationNumber),
        privacyNoticeAcceptedAt: entered.privacyNoticeAcceptedAt,
      },
    };
    const saved = known
      ? await customerService.updateCustomer(known.id, fields, createdBy, together)
      : await customerService.createCustomer({ ...fields, businessId, branchId, createdBy }, together);
    return { patient: patientOf(saved, branchId) };
  });
}

export async function getPatient(
  { businessId, branchId }: BranchScope,
  id: string,
): Promise<Patient | undefined> {
  const found = await customers.get({ businessId }, id);
  // A link may name anybody, and a tablet that others work at knows the whole branch.
  const own = found && (await ownAmong({ businessId, branchId }, [id]));
  return found && (!own || own.has(id)) ? patientOf(found, branchId) : undefined;
}

/** Whose records a list shows. */
export const patientsById = async (
  { businessId, branchId }: BranchScope,
  ids: readonly string[],
): Promise<ReadonlyMap<string, Patient>> =>
  new Map(
    (await customers.getMany({ businessId }, [...new Set(ids)])).map((customer) => [
      customer.id,
      patientOf(customer, branchId),
    ]),
  );

export interface PatientRow extends Patient {
  lastVisit?: Visit;
  nextVisit?: Visit;
  /** What they owe the branch: their bills tell it to everybody who sees the patient. */
  balance: number;
  /** What it is made of, as far as the user deals with it: a doctor takes no utang. */
  debts: readonly Debt[];
}

async function balancesOf(
  branch: BranchScope,
  patientIds: readonly string[],
): Promise<(patientId: string) => Pick<PatientRow, 'balance' | 'debts'>> {
  const [owed, seen] = await Promise.all([owedBy(branch, patientIds, {}, debtParts), partsSeenHere()]);
  return (patientId) => {
    const { total: balance, debts } = owed.get(patientId) ?? OWES_NOTHING;
    return { balance, debts: debts.filter(({ part }) => seen.includes(part)) };
  };
}

type Around = Pick<PatientRow, 'lastVisit' | 'nextVisit'>;

/** When patients came last and come next, each read off an index, and all in one answer. */
async function aroundThem(
  { businessId, branchId }: BranchScope,
  patientIds: readonly string[],
): Promise<ReadonlyMap<string, Around>> {
  const today = philippineBusinessDate();
  const one = (condition: string, order: string) =>
    `(SELECT visit.value FROM ${orders.name} visit WHERE visit.business_id = ?1 AND visit.branch_id = ?2
      AND visit.customer_id = asked.value AND visit.kind = 'clinic' AND ${condition} ORDER BY ${order} LIMIT 1)`;
  const rows = await readRows<{ id: string; last: string | null; next: string | null }>(
    `SELECT asked.value AS id, ${one("visit_stage = 'completed'", 'due_at DESC')} AS last,
       ${one("due_at >= ?3 AND visit_stage IN ('scheduled', 'checked_in', 'waiting', 'in_service')", 'due_at')} AS next
     FROM json_each(?4) asked`,
    [businessId, branchId, today, JSON.stringify(patientIds)],
  );
  const visitIn = (value: string | null) => (value ? visitOf(JSON.parse(value)) : undefined);
  return new Map(
    rows.map(({ id, last, next }) => [id, { lastVisit: visitIn(last), nextVisit: visitIn(next) }]),
  );
}

export async function patientSummary(branch: BranchScope, patient: Patient): Promise<PatientRow> {
  const owed = await balancesOf(branch, [patient.id]);
  const around = (await aroundThem(branch, [patient.id])).get(patient.id);
  return { ...patient, ...around, ...owed(patient.id) };
}

async function treatedBy(
  provider: string,
  { businessId, branchId }: BranchScope,
  ids: readonly string[],
  together?: Together,
): Promise<ReadonlySet<string>> {
  const query = {
    where: `customer_id IN (${placeholders(ids.length)}) AND kind = 'clinic' AND instr(providers, ?) > 0`,
    params: [...ids, `|${provider}|`],
  };
  const branch = { businessId, branchId };
  const found = await orders.select<{ id: string }>('DISTINCT customer_id AS id', branch, query, together);
  return new Set(found.map(({ id }) => id));
}

/** Which of these patients the user sees; undefined: all of them. */
export async function ownAmong(
  branch: BranchScope,
  ids: readonly string[],
): Promise<ReadonlySet<string> | undefined> {
  const provider = await onlyPatientsOf(branch);
  return provider ? treatedBy(provider, branch, ids) : undefined;
}

/** Asks for the patients whom the user may see: all of the branch, or a doctor's own. */
export async function withOwnAlone(query: CustomerQuery & BranchScope) {
  const asked = conditionOf(query);
  const provider = await onlyPatientsOf(query);
  if (!provider) return asked;
  const seen = `EXISTS (SELECT 1 FROM orders WHERE orders.business_id = customers.business_id
    AND orders.customer_id = customers.id AND orders.kind = 'clinic' AND instr(orders.providers, ?) > 0)`;
  return { ...asked, where: `${asked.where} AND ${seen}`, params: [...asked.params, `|${provider}|`] };
}

/** A page of those who match a name, a number or an e-mail, by name. */
export async function pageOfPatients(
  query: BranchScope & { search?: string; includeArchived?: boolean },
  page: { after: string | null; limit: number },
): Promise<RecordPage<PatientRow>> {
  const { businessId, branchId, search, includeArchived } = query;
  const found: RecordPage<StoredCustomer> = await customers.page(
    { businessId },
    {
      ...(await withOwnAlone({ businessId, branchId, query: search, includeArchived })),
      ...page,
      by: 'name',
    },
  );
  const branch = { businessId, branchId };
  const ids = found.records.map(({ id }) => id);
  const [owed, around] = await Promise.all([balancesOf(branch, ids), aroundThem(branch, ids)]);
  const records = found.records.map(
    (customer): PatientRow => ({
      ...patientOf(customer, branchId),
      ...around.get(customer.id),
      ...owed(customer.id),
    }),
  );
  return { records, next: found.next };
}

export async function countPatients(
  query: BranchScope & { search?: string; includeArchived?: boolean },
): Promise<number> {
  const { businessId, branchId, search, includeArchived } = query;
  return customers.count(
    { businessId },
    await withOwnAlone({ businessId, branchId, query: search, includeArchived }),
  );
}
