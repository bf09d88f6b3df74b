import { providers } from '@/apps/korvel/offline/clinic/clinicRecords';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type { Provider, WorkingHours } from '@/apps/korvel/offline/clinic/types';
import { employeesOf } from '@/apps/korvel/offline/employees/employeeCache';
import { isSeparated } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { requireRight, whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { newUuid } from '@/platform/values/newUuid';

/** Monday to Saturday. */
export const usualHours = (startsAt = '08:00', endsAt = '17:00'): WorkingHours[] =>
  [1, 2, 3, 4, 5, 6].map((weekday) => ({ weekday, startsAt, endsAt }));

/** For a provider who is changed: what is not given stays. */
export type ProviderInput = BranchScope &
  Partial<Omit<Provider, 'businessId' | 'branchId' | 'createdAt' | 'updatedAt'>>;

/** Accounts of people who have been let go, and work here under no other file. */
async function accountsOfGone({ businessId, branchId }: BranchScope): Promise<ReadonlySet<string>> {
  const staff = await employeesOf(businessId, branchId);
  const accountsOf = (people: readonly Employee[]) =>
    people.flatMap(({ userAccountId }) => userAccountId ?? []);
  const here = new Set(accountsOf(staff.filter((person) => !isSeparated(person))));
  return new Set(accountsOf(staff.filter(isSeparated)).filter((id) => !here.has(id)));
}

/** Lists providers by name. `active` leaves out those who don't see patients any more. */
export async function listProviders(
  { businessId, branchId }: BranchScope,
  { active = false } = {},
): Promise<Provider[]> {
  const found = await providers.find({ businessId, branchId }, { order: 'name' });
  if (!active) return found;
  // Nobody is booked with a doctor who was let go, whether or not somebody thinks of their hours.
  const gone = await accountsOfGone({ businessId, branchId });
  return found.filter((provider) => provider.active && !gone.has(provider.userId ?? ''));
}

export async function saveProvider({ id = newUuid(), ...input }: ProviderInput): Promise<Provider> {
  await requireRight(clinicRights.setHours);
  const known = await providers.get(input, id);
  const displayName = (input.displayName ?? known?.displayName)?.trim();
  if (!displayName) throw new UserActionError('Provider name is required.');
  const now = new Date().toISOString();
  const usual = { serviceIds: [], professionalFees: {}, availability: usualHours(), active: true };
  const provider = { ...usual, createdAt: now, updatedAt: now, ...known, ...input, id, displayName };
  const [saved = provider] = await providers.save([provider]);
  return saved;
}

/** Who the signed-in user is among them: their name stands under what they write. */
export async function ownProvider(branch: BranchScope): Promise<Provider | undefined> {
  const userId = (await getKorvelSession())?.userId;
  return userId
    ? (await providers.find(branch, { where: 'user_id = ?', params: [userId], limit: 1 }))[0]
    : undefined;
}

/**
 * Undefined: everybody's patients. Else whose alone the user sees, here on a tablet that knows the whole branch. In the cloud the
 * same holds for each row.
 */
export async function onlyPatientsOf(branch: BranchScope): Promise<string | undefined> {
  if (await whoMay(clinicRights.everyPatient)) return undefined;
  return (await ownProvider(branch))?.id ?? 'nobody';
}
