/*
 * Handles the part of a sign-in that runs through browser redirects. The consent page shows a form
 * that carries the return address and the PKCE challenge in hidden fields; its answer finds or
 * creates the user and redirects back with an auth code. That code is stored with the challenge
 * and is later exchanged, once, for the user and the sign-in method. The helpers for addresses
 * decide where a redirect may go and add its parameters.
 */
import { createHash, randomBytes } from 'node:crypto';
import { authError } from '@/cloud/auth/errors';
import { localPage } from '@/cloud/auth/mailbox';
import type { Challenge } from '@/cloud/auth/oneTimeTokens';
import {
  addIdentity,
  createUser,
  emailOf,
  findUserByEmail,
  requireUser,
  type UserRow,
} from '@/cloud/auth/users';
import type { Database, Session } from '@/cloud/database';
import { type Answer, escapeHtml, page, type Request, redirect } from '@/cloud/http';

/** Adds parameters to an address of any scheme, also to one like "korvel://…". */
export function withParameters(address: string, parameters: Record<string, string>): string {
  // Throws on text that is no address, so callers pass one that was checked before. Setting a
  // parameter replaces one of the same name and keeps the others.
  const url = new URL(address);
  for (const [name, value] of Object.entries(parameters)) url.searchParams.set(name, value);
  return url.toString();
}

/**
 * Answers the address if a sign-in may lead there: to the app, or to a page of this machine. A stranger's
 * page would get the session.
 */
export function returnAddressOf(address: string | null | undefined): string | undefined {
  if (!address || !URL.canParse(address)) return undefined;
  const { protocol, hostname } = new URL(address);
  // The host name is compared as a whole and without its port, so any port of this machine passes,
  // but a longer name that merely begins with "localhost" does not.
  const isLocal = /^https?:$/.test(protocol) && ['localhost', '127.0.0.1', '[::1]'].includes(hostname);
  return isLocal || protocol === 'korvel:' ? address : undefined;
}

/** Keeps who signed in until the client that began the sign-in fetches the session with its secret. */
export async function issueAuthCode(
  session: Session,
  userId: string,
  method: string,
  challenge: Challenge,
): Promise<string> {
  // 24 bytes give 32 characters of base64url without padding, which need no escaping in a query.
  const code = randomBytes(24).toString('base64url');
  // The method is stored in lower case, because takeAuthCode compares it with "s256" while clients
  // usually write "S256". Only "oauth" gets a provider token, which is a random string made here.
  await session.rows(
    `insert into auth.flow_state (auth_code, user_id, code_challenge, code_challenge_method, authentication_method,
       provider_token) values ($1, $2::uuid, $3, $4, $5, $6)`,
    [
      code,
      userId,
      challenge.code_challenge ?? '',
      (challenge.code_challenge_method ?? 'plain').toLowerCase(),
      method,
      method === 'oauth' ? randomBytes(16).toString('hex') : null,
    ],
  );
  return code;
}

/**
 * Deletes the row while reading it, so two requests with the same code cannot both get it. A code
 * older than five minutes is not matched and gives the same error as an unknown one.
 */
export async function takeAuthCode(
  session: Session,
  code: string,
  verifier: string,
): Promise<{ user: UserRow; method: string; providerToken: string | null }> {
  const [flow] = await session.rows<{
    user_id: string;
    code_challenge: string;
    code_challenge_method: string;
    authentication_method: string;
    provider_token: string | null;
  }>(
    `delete from auth.flow_state where auth_code = $1 and created_at > now() - interval '5 minutes' returning *`,
    [code],
  );
  if (!flow) throw authError(404, 'flow_state_not_found', 'invalid flow state, no valid flow state found');
  // For "s256" the stored challenge is the hash of the verifier; with any other method the two are
  // compared directly.
  const proof =
    flow.code_challenge_method === 's256'
      ? createHash('sha256').update(verifier).digest('base64url')
      : verifier;
  // A flow that was stored without a challenge is refused whatever verifier comes with it.
  if (!flow.code_challenge || proof !== flow.code_challenge) {
    throw authError(400, 'bad_code_verifier', 'code challenge does not match previously saved code verifier');
  }
  return {
    user: await requireUser(session, flow.user_id),
    method: flow.authentication_method,
    providerToken: flow.provider_token,
  };
}

/** Stands where Google's own page stands: a person says who they are, and goes back to the app. */
export class ConsentPage {
  constructor(private readonly database: Database) {}

  show(request: Request): Answer {
    const asked = Object.fromEntries(request.query);
    if (asked.provider !== 'google') {
      throw authError(400, 'validation_failed', 'Unsupported provider: provider is not enabled');
    }
    // The form must bring these three back, because nothing about the sign-in is stored until it
    // is answered. They come from the query and are therefore escaped; a missing one becomes an
    // empty field.
    const kept = ['redirect_to', 'code_challenge', 'code_challenge_method']
      .map((name) => `<input type="hidden" name="${name}" value="${escapeHtml(asked[name] ?? '')}">`)
      .join('');
    return page(
      200,
      localPage(
        'Sign in with Google',
        `<form method="post" action="/auth/v1/consent">
<h1>Sign in with Google</h1>
<p class="quiet">This page of the local cloud stands in for Google. Any address works, and no password is asked.</p>
${kept}
<label for="email">Google account</label>
<input id="email" name="email" type="email" required autofocus value="${escapeHtml(asked.login_hint ?? '')}">
<label for="name">Name</label><input id="name" name="name">
<button name="answer" value="allow">Continue</button>
<button class="plain" name="answer" value="deny" formnovalidate>Cancel</button></form>`,
      ),
    );
  }

  async answer(request: Request): Promise<Answer> {
    // Any page of a browser can send this form, and would read the session off the address that it leads to. A browser
    // says whose page it is.
    const { origin, host } = request.headers;
    // The host header includes a port that is not the default one, so a page on another port of
    // the same machine is refused as well.
    if (origin && origin !== `http://${host}`) {
      throw authError(403, 'validation_failed', 'Only the page of this sign-in answers it');
    }
    const form = new URLSearchParams(request.body.toString());
    const returnTo = returnAddressOf(form.get('redirect_to'));
    // Checked before the answer is looked at, since a refusal redirects to this address too.
    if (!returnTo) throw authError(400, 'validation_failed', 'redirect_to is no address of this app');
    // Anything but "allow" counts as a refusal. The address of the person is read only afterwards,
    // because the cancel button sends the form even when that field is empty.
    if (form.get('answer') !== 'allow') {
      return redirect(
        withParameters(returnTo, {
          error: 'access_denied',
          error_description: 'The user has denied your application access',
        }),
      );
    }
    const email = emailOf(form.get('email'));
    const name = form.get('name')?.trim() ?? '';
    // The user and the code are written in one transaction, as the code refers to the user's id.
    const code = await this.database.transaction(async (session) => {
      const user = await this.userOf(session, email, name);
      return issueAuthCode(session, user.id, 'oauth', {
        code_challenge: form.get('code_challenge') ?? '',
        code_challenge_method: form.get('code_challenge_method') ?? 'plain',
      });
    });
    return redirect(withParameters(returnTo, { code }));
  }

  private async userOf(session: Session, email: string, name: string): Promise<UserRow> {
    // An empty name is left out, not stored as an empty string.
    const data = { email, email_verified: true, ...(name ? { full_name: name, name } : {}) };
    const existing = await findUserByEmail(session, email);
    if (!existing) {
      return createUser(session, {
        email,
        confirmed: true,
        userData: data,
        provider: 'google',
        providerId: `google-${email}`,
      });
    }
    // The provider's id is built from the address, so the same address has the same id at each
    // sign-in. The account that exists is kept and gains this identity, so a person who began with
    // a password stays the same user.
    await addIdentity(session, existing.id, 'google', `google-${email}`, data);
    return existing;
  }
}
