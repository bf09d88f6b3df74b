import { inTurnOfTill, tillKeyOf } from '@/apps/korvel/offline/devices/tillKeys';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { openCloud } from '@/platform/cloud/openCloud';

type Refused = { error?: string };

/** Answers what the cloud refuses with its reason; rejects when it says nothing. */
export async function callTill<Answer extends object>(body: object): Promise<Partial<Answer> & Refused> {
  const cloud = await openCloud();
  if (!cloud) throw new Error('Network request failed');
  const { data, error } = await cloud.functions.invoke('korvel-till', { body });
  if (!error) return data;
  const said = error.context instanceof Response ? await error.context.json().catch(() => null) : null;
  if (typeof said?.error !== 'string') throw error;
  return said;
}

/**
 * Asks the cloud by the secret of this device, whoever is signed in. Undefined where the branch has not
 * connected it.
 */
export const askAsTill = <Answer extends object>(
  branch: BranchScope,
  question: object,
): Promise<(Partial<Answer> & Refused) | undefined> =>
  inTurnOfTill(async () => {
    const key = await tillKeyOf(branch);
    if (!key || key.isDisconnected) return undefined;
    const asked = { ...question, tillId: key.id };
    const answer = await callTill<Answer>({ ...asked, secret: key.secret });
    return answer.error === 'till_unknown' && key.next
      ? callTill<Answer>({ ...asked, secret: key.next })
      : answer;
  });
