import { staffRecords } from './staffRecords';

/** Finds the names of staff by their accounts, or by their own ids where they have no account. */
export async function staffNames(businessId: string, ids: readonly string[]): Promise<Map<string, string>> {
  if (ids.length === 0) return new Map();
  const wanted = JSON.stringify([...new Set(ids)]);
  const staff = await staffRecords.find(
    { businessId },
    {
      where: 'id IN (SELECT value FROM json_each(?)) OR account IN (SELECT value FROM json_each(?))',
      params: [wanted, wanted],
    },
  );
  return new Map(
    staff.flatMap(({ id, userAccountId, fullName }) => [
      [id, fullName],
      [userAccountId ?? id, fullName],
    ]),
  );
}
