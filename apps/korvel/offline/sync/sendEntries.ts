import { refusalOf } from '@/apps/korvel/offline/store/uploadFailures';
import { openCloud } from '@/platform/cloud/openCloud';
import { readStoredAuthUserId } from '@/platform/cloud/storedAuthSession';
import { inSittings } from './inSittings';
import { hasLeftPlaces, leftPlaceOf } from './leftPlaces';

interface Entered {
  /** Any of the entries: they are of one branch. */
  of: { businessId?: string; branchId?: string } | undefined;
  sittings: string | undefined;
  longestMs?: number;
}

/**
 * Has the cloud take in what was entered here, and answers what it says to that. From somebody who has left that branch since, it keeps
 * the entries for whoever decides about them.
 */
export async function sendEntries(
  procedure: string,
  given: object,
  { of = {}, sittings, longestMs }: Entered,
): Promise<unknown> {
  const client = await openCloud();
  if (!client) throw new Error('Network request failed');
  const left = hasLeftPlaces() ? leftPlaceOf(await readStoredAuthUserId(), of) : undefined;
  const request = left
    ? client.rpc('korvel_leave_entries', { p_branch_id: left, p_procedure: procedure, p_given: given })
    : client.rpc(procedure, given);
  if (longestMs) request.abortSignal(AbortSignal.timeout(longestMs));
  const { data, error, status } = await inSittings(request, sittings);
  if (error) throw refusalOf(error, status);
  return data;
}
