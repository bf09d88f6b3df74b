import { creditTransactions } from '@/apps/korvel/offline/customers/creditLedger';
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import {
  anyHolder,
  countHolders,
  type HolderCounts,
  holderOfCard,
  holdersByTag,
  kindsHeldBy,
} from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { ProgramKind } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { Customer, StoredCustomer } from '@/apps/korvel/offline/customers/types';
import type { RecordPage, RecordQuery } from '@/apps/korvel/offline/store/businessRecord';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import type { SqlValue } from '@/platform/storage/sqlite';
import { isEmailAddress } from '@/platform/values/isEmailAddress';
import { isPhoneNumber, phoneDigits, searchedNumber } from '@/platform/values/phoneNumbers';
import { searchForm } from '@/platform/values/searchForm';

// Who is looked for, and how many there are.

export interface CustomerQuery {
  businessId: string;
  /** Absent: the customers of every branch. */
  branchId?: string;
  query?: string;
  tag?: string;
  includeArchived?: boolean;
  /** Narrower than all who are active: those with a card, or those who were put away. */
  show?: 'members' | 'inactive';
  /** Asks the cloud for newer customers as well: the list hears of them when they are here. */
  refreshRemote?: boolean;
  limit?: number;
}

export interface CustomerWithCards extends StoredCustomer {
  cards: readonly ProgramKind[];
}

export interface CustomerSummary extends HolderCounts {
  active: number;
  inactive: number;
}

export function conditionOf({ businessId, branchId, query = '', tag, includeArchived, show }: CustomerQuery) {
  const status = show === 'inactive' ? "status = 'archived'" : "status = 'active'";
  const conditions = [includeArchived ? "status IN ('active', 'archived')" : status];
  const params: SqlValue[] = [];
  if (branchId !== undefined) {
    conditions.push("branch_id IN ('', ?)");
    params.push(branchId);
  }
  const add = ({ where = '1', params: given = [] }: Pick<RecordQuery, 'where' | 'params'>) => {
    conditions.push(where);
    params.push(...given);
  };
  const wanted = searchForm(tag);
  if (wanted) {
    // Each tag is a line of its own.
    const tagged = { where: 'instr(char(10) || search || char(10), ?) > 0', params: [`\n${wanted}\n`] };
    const { where, params: more = [] } = holdersByTag(businessId, wanted) ?? {};
    add(where ? { where: `(${tagged.where} OR ${where})`, params: [...tagged.params, ...more] } : tagged);
  }
  if (show === 'members') add(anyHolder(businessId));
  const text = searchForm(query);
  const holder = holderOfCard(businessId, query);
  if (holder) add(holder);
  return { where: conditions.join(' AND '), params, search: holder ? undefined : searchedNumber(text) };
}

/** Whom a small store writes down all day, who bought on utang last before the others; then who came on file last. */
export async function likelyCustomers(branch: BranchScope, limit: number): Promise<Customer[]> {
  const charges = await creditTransactions.page(branch, {
    where: "type = 'charge'",
    by: 'created_at',
    descending: true,
    limit: 10 * limit,
  });
  const ids = [...new Set(charges.records.map(({ customerId }) => customerId))].slice(0, limit);
  const known = await customers.getMany(branch, ids);
  const onUtang = ids.flatMap((id) =>
    known.filter((one) => one.id === id && (one.status ?? 'active') === 'active'),
  );
  if (onUtang.length === limit) return onUtang;
  const newest = await pageCustomers({ ...branch, sort: 'newest' }, { after: null, limit });
  return [...onUtang, ...newest.records.filter(({ id }) => !ids.includes(id))].slice(0, limit);
}

interface Page {
  after: string | null;
  limit: number;
}

type SortedQuery = CustomerQuery & { sort?: 'name' | 'newest' };

/** The customers who match, by name. */
export async function listCustomers(query: CustomerQuery): Promise<Customer[]> {
  if (query.refreshRemote) requestOperationalSync('customer');
  const { businessId, limit, includeArchived } = query;
  // With one status they stand in the index in the order of their names.
  const order = includeArchived ? 'name, id' : 'status, name';
  return customers.find({ businessId }, { ...conditionOf(query), order, limit });
}

export const pageCustomers = (
  { sort = 'name', ...query }: SortedQuery,
  page: Page,
): Promise<RecordPage<StoredCustomer>> =>
  // Whose customers a branch sees, the condition says: those of the whole business are among them.
  customers.page(
    { businessId: query.businessId },
    {
      ...conditionOf(query),
      ...page,
      ...(sort === 'name' ? { by: 'name' } : { by: 'created_at', descending: true }),
    },
  );

/** A page of customers, each with the cards that they hold. */
export async function pageHolders(query: SortedQuery, page: Page): Promise<RecordPage<CustomerWithCards>> {
  const { records, next } = await pageCustomers(query, page);
  const ids = records.map(({ id }) => id);
  const held = await kindsHeldBy(query.businessId, ids);
  return { next, records: records.map((customer) => ({ ...customer, cards: held.get(customer.id) ?? [] })) };
}

export const countCustomers = ({ businessId, ...query }: CustomerQuery): Promise<number> =>
  customers.count({ businessId }, conditionOf({ businessId, ...query }));

export async function summaryOfCustomers(branch: BranchScope): Promise<CustomerSummary> {
  const [active, inactive, cards] = await Promise.all([
    countCustomers(branch),
    countCustomers({ ...branch, show: 'inactive' }),
    countHolders(branch),
  ]);
  return { active, inactive, ...cards };
}

/**
 * Answers where a customer is reached, also what the cloud has put into the notes: who joins by the shop's
 * link with somebody else's number has it there alone.
 */
const reachedAt = ({ phone, email, notes = '', contacts = [] }: Customer): string[] =>
  [
    phoneDigits(phone),
    searchForm(email),
    ...contacts.map(({ type, value }) => (type === 'phone' ? phoneDigits(value) : searchForm(value))),
    ...searchForm(notes).split(', '),
  ].filter((text) => (/^\d+$/.test(text) ? isPhoneNumber(text) : isEmailAddress(text)));

/** Who else has this number or address: two cards of one person, or a family with one phone. */
export async function sharingNumber(customer: Customer): Promise<Customer[]> {
  const { id, businessId } = customer;
  const sharing = new Map<string, Customer>();
  for (const query of new Set(reachedAt(customer))) {
    for (const other of await listCustomers({ businessId, query, limit: 5 })) {
      if (other.id !== id && reachedAt(other).includes(query)) sharing.set(other.id, other);
    }
  }
  return [...sharing.values()];
}
