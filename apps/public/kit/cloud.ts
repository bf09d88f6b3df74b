import { cloudProject } from '@/platform/cloud/cloudProject';

/** The cloud refused, and says why with a sentence or a code. */
export class Refused extends Error {}

/** Nobody answered: what was asked may have happened all the same. */
export class NoAnswer extends Error {}

const PATIENCE_MS = 25_000;

async function post(path: string, body: object, headers?: Record<string, string>): Promise<unknown> {
  if (!cloudProject) throw new NoAnswer();
  const stop = new AbortController();
  const late = setTimeout(() => stop.abort(), PATIENCE_MS);
  try {
    const address = `${cloudProject.address}${path}`;
    const request = { method: 'POST', body: JSON.stringify(body), headers, signal: stop.signal };
    const response = await fetch(address, request);
    // A procedure that has nothing to say answers with nothing.
    const text = await response.text();
    const answer = text ? JSON.parse(text) : null;
    if (response.status >= 500) throw new NoAnswer();
    if (!response.ok) throw new Refused(answer?.message ?? answer?.error ?? '');
    return answer;
  } catch (error) {
    throw error instanceof Refused ? error : new NoAnswer();
  } finally {
    clearTimeout(late);
  }
}

/** A public procedure, which decides by the token that it is given. */
export const askCloud = <Answer>(procedure: string, parameters: object): Promise<Answer> => {
  const headers = { apikey: cloudProject?.publicKey ?? '', 'content-type': 'application/json' };
  return post(`/rest/v1/rpc/${procedure}`, parameters, headers) as Promise<Answer>;
};

const functionOf = (store: string) => `/functions/v1/korvel-${store}-storefront`;

export type StoreKind = 'online' | 'distribution';

/** Asks a shop without headers: a browser then asks at once, and not first whether it may. */
export const askStore = <Answer>(store: StoreKind, request: object): Promise<Answer> =>
  post(functionOf(store), request) as Promise<Answer>;

/** Answers the address of a listing's photo; its name changes with the photo. */
export const photoAddress = (store: StoreKind, listing: string, photo: string): string =>
  `${cloudProject?.address}${functionOf(store)}?picture=${listing}&v=${photo}`;
