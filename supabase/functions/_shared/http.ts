const headers = {
  'access-control-allow-origin': '*',
  'access-control-allow-headers': 'authorization, x-client-info, apikey, content-type',
  'content-type': 'application/json',
};

export const answer = (body: unknown, status = 200) =>
  new Response(JSON.stringify(body), { status, headers });

/** A refusal whose text reaches the caller. */
export class Refusal extends Error {
  constructor(
    readonly code: string,
    readonly status = 400,
  ) {
    super(code);
  }
}

/** Serves a function that takes a JSON body with an `action`. */
export function serveActions(
  work: (body: Record<string, unknown>, request: Request) => Promise<unknown>,
): void {
  Deno.serve(async (request: Request) => {
    if (request.method === 'OPTIONS') return answer({});
    try {
      const body = await request.json().catch(() => null);
      if (typeof body !== 'object' || body === null) throw new Refusal('invalid_request');
      return answer(await work(body, request));
    } catch (error) {
      if (error instanceof Refusal) return answer({ error: error.code }, error.status);
      console.error(error);
      return answer({ error: 'service_unavailable' }, 500);
    }
  });
}

export const text = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');
