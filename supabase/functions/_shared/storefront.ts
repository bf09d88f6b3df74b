import { serviceClient } from './clients.ts';
import { answer } from './http.ts';
import { addressOf } from './limits.ts';

/** A drawing could carry code, and would run it at the address of this project. */
const PHOTO = /^data:(image\/(?:jpeg|png|webp));base64,(.+)$/s;

async function showPicture(listing: string): Promise<Response> {
  const { data } = await serviceClient().rpc('korvel_shop_picture', { p_listing_id: listing });
  const [, type, code] = PHOTO.exec(data ?? '') ?? [];
  if (!type || !code) return answer({ error: 'picture_not_found' }, 404);
  const bytes = Uint8Array.from(atob(code), (letter) => letter.charCodeAt(0));
  const headers = {
    'content-type': type,
    // The address names this very picture, which never changes.
    'cache-control': 'public, max-age=31536000, immutable',
    'access-control-allow-origin': '*',
  };
  return new Response(bytes, { headers });
}

/** Serves a shop's page to strangers. One procedure holds all rules; what it refuses stands in `error`. */
export function serveStorefront(procedure: string): void {
  Deno.serve(async (request: Request) => {
    if (request.method === 'OPTIONS') return answer({});
    try {
      const picture = new URL(request.url).searchParams.get('picture');
      if (request.method === 'GET' && picture) return await showPicture(picture);
      const body = await request.json().catch(() => null);
      if (typeof body !== 'object' || body === null) return answer({ error: 'invalid_request' }, 400);
      const given = { p_request: body, p_sender: addressOf(request) };
      const { data, error } = await serviceClient().rpc(procedure, given);
      if (error) throw new Error(error.message);
      return answer(data);
    } catch (error) {
      console.error(error);
      return answer({ error: 'service_unavailable' }, 500);
    }
  });
}
