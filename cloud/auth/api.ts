/*
 * Serves the sign-in routes under /auth/v1: one dispatcher matches method and path and passes the
 * request to a private method or to the consent page. Sign-up, password reset and a change of
 * address store a one-time token and leave it in the mailbox; it comes back as a code through
 * verify or as a link through followLink, and both confirm the address before a session opens. If
 * the client sent a PKCE challenge, the link yields an auth code, which the token route trades for
 * the session. Routes for a signed-in user go through withUser, and the admin routes demand the
 * service role.
 */
import { authError, expiredCode, invalidLogin } from '@/cloud/auth/errors';
import type { Mailbox } from '@/cloud/auth/mailbox';
import {
  ConsentPage,
  issueAuthCode,
  returnAddressOf,
  takeAuthCode,
  withParameters,
} from '@/cloud/auth/oauth';
import {
  type Challenge,
  issueOneTimeToken,
  type OneTimePurpose,
  takeCode,
  takeToken,
} from '@/cloud/auth/oneTimeTokens';
import { isPassword } from '@/cloud/auth/passwords';
import type { AuthSessions } from '@/cloud/auth/sessions';
import {
  changeUser,
  createUser,
  emailOf,
  findUserByEmail,
  newcomer,
  publicUser,
  requireUsablePassword,
  requireUser,
  type UserRow,
} from '@/cloud/auth/users';
import type { Database, Session } from '@/cloud/database';
import { type Answer, HttpError, json, type Request, readJson, redirect, textOf } from '@/cloud/http';
import type { Claims } from '@/cloud/tokens';

type Body = Record<string, unknown>;

/**
 * Takes the PKCE challenge out of the request that causes an e-mail. It is stored with the
 * one-time token, where followLink later finds it and so knows how to hand over the session.
 */
const challengeOf = (body: Body): Challenge => ({
  code_challenge: textOf(body.code_challenge),
  code_challenge_method: textOf(body.code_challenge_method),
});

/**
 * Also decides which purposes send accepts, through keyof. A magic link is left out because
 * generateLink returns it to its caller and mails nothing.
 */
const SUBJECTS: Record<Exclude<OneTimePurpose, 'magiclink'>, string> = {
  signup: 'Confirm your e-mail address',
  recovery: 'Your password reset code',
};

/** The part of the hosted sign-in service that the client library uses here. */
export class AuthApi {
  private readonly consent: ConsentPage;

  /**
   * The setting for confirmation is a function and is asked at each use, so it can change while
   * this object lives.
   */
  constructor(
    private readonly database: Database,
    private readonly sessions: AuthSessions,
    private readonly mailbox: Mailbox,
    private readonly origin: string,
    /** Whether a new account waits until its e-mail address is confirmed. */
    private readonly confirmsEmail: () => boolean,
  ) {
    this.consent = new ConsentPage(database);
  }

  async handle(request: Request, claims: Claims | null): Promise<Answer> {
    // The prefix is cut off, so a GET for /auth/v1/user is matched as "GET /user".
    const route = `${request.method} ${request.path.replace('/auth/v1', '')}`;
    // A hosted project, too, goes back to its site where the address that it was given is none of its own.
    const returnTo =
      returnAddressOf(request.query.get('redirect_to')) ?? returnAddressOf(request.headers.origin);
    switch (route) {
      case 'GET /settings':
        // The client reads the setting the other way round: autoconfirm is true when no
        // confirmation is needed.
        return json(200, {
          external: { anonymous_users: true, email: true, google: true, phone: false },
          disable_signup: false,
          mailer_autoconfirm: !this.confirmsEmail(),
        });
      case 'GET /authorize':
        return this.consent.show(request);
      case 'POST /consent':
        return this.consent.answer(request);
      case 'GET /verify':
        return this.followLink(request);
      case 'POST /signup':
        return this.signUp(readJson(request), returnTo);
      // The kind of grant stands in the query, while the credentials stand in the body.
      case 'POST /token':
        return this.token(request.query.get('grant_type') ?? '', readJson(request));
      case 'POST /verify':
        return this.verify(readJson(request));
      case 'POST /recover':
        return this.sendIfKnown(readJson(request), 'recovery', returnTo);
      case 'POST /resend':
        return this.sendIfKnown(readJson(request), 'signup', returnTo);
      case 'POST /admin/generate_link':
        return this.generateLink(claims, readJson(request), returnTo);
      case 'POST /admin/users':
        return this.createUser(claims, readJson(request));
      case 'GET /user':
        return this.withUser(claims, async (_, user) => json(200, publicUser(user)));
      case 'PUT /user':
        return this.changeOwnUser(claims, readJson(request), returnTo);
      case 'POST /logout':
        // Without a scope the logout counts as global. withUser has already refused claims without
        // a session id, so the empty fallback only satisfies the types.
        return this.withUser(claims, async (session, user) => {
          const scope = request.query.get('scope') ?? 'global';
          await this.sessions.close(session, user.id, claims?.session_id ?? '', scope);
          return { status: 204 };
        });
      default:
        throw authError(404, 'not_found', `${request.method} ${request.path} is not served`);
    }
  }

  /**
   * A valid token is not enough: its session must still be stored for the same user, so a token
   * stops working here once its session row is gone, even before it expires. The work runs in the
   * transaction that made this check.
   */
  private async withUser(
    claims: Claims | null,
    work: (session: Session, user: UserRow) => Promise<Answer>,
  ): Promise<Answer> {
    const { sub, session_id: sessionId } = claims ?? {};
    if (!sub || !sessionId) {
      throw authError(401, 'no_authorization', 'This endpoint requires a valid Bearer token');
    }
    return this.database.transaction(async (session) => {
      // Selects no columns, since only the number of rows matters.
      const open = await session.rows(
        'select from auth.sessions where id = $1::uuid and user_id = $2::uuid',
        [sessionId, sub],
      );
      if (open.length === 0) {
        throw authError(403, 'session_not_found', 'Session from session_id claim in JWT does not exist');
      }
      return work(session, await requireUser(session, sub));
    });
  }

  private async signUp(body: Body, returnTo?: string): Promise<Answer> {
    // Neither address nor password means an anonymous account, which gets its session at once. If
    // just one of them is given, the checks below decide.
    if (!body.email && !body.password) {
      return this.database.transaction(async (session) => {
        const user = await createUser(session, { confirmed: false, userData: body.data });
        return json(200, await this.sessions.open(session, user, 'anonymous'));
      });
    }
    const email = emailOf(body.email);
    const password = textOf(body.password) ?? '';
    requireUsablePassword(password);
    return this.database.transaction(async (session) => {
      const existing = await findUserByEmail(session, email);
      // Without confirmation the answer is a session, so an address that is taken has to be
      // refused openly.
      if (existing && !this.confirmsEmail()) {
        throw authError(422, 'user_already_exists', 'User already registered');
      }
      // Who waits for an e-mail anyway does not learn here whether the address has an account.
      if (existing?.email_confirmed_at) return json(200, newcomer(email, body.data));
      // An address that signed up before but was never confirmed keeps its account as it is: the
      // password and data of this request are not applied, and another code is sent.
      const user =
        existing ??
        (await createUser(session, {
          email,
          password,
          confirmed: !this.confirmsEmail(),
          userData: body.data,
        }));
      // Only a new account gets here without confirmation, because an existing one was refused
      // above.
      if (!this.confirmsEmail()) return json(200, await this.sessions.open(session, user, 'password'));
      await this.send(session, user, 'signup', returnTo, challengeOf(body));
      return json(200, publicUser(user));
    });
  }

  private async token(grant: string, body: Body): Promise<Answer> {
    return this.database.transaction(async (session) => {
      if (grant === 'refresh_token') {
        return json(200, await this.sessions.refresh(session, textOf(body.refresh_token) ?? ''));
      }
      if (grant === 'pkce') {
        // Taking the code deletes it, so it opens one session at most, and only for a client that
        // knows the verifier.
        const flow = await takeAuthCode(
          session,
          textOf(body.auth_code) ?? '',
          textOf(body.code_verifier) ?? '',
        );
        const granted = await this.sessions.open(session, flow.user, flow.method);
        // The provider token is present only for a code that came from the consent page; other
        // flows answer with the plain session.
        return json(200, flow.providerToken ? { ...granted, provider_token: flow.providerToken } : granted);
      }
      if (grant !== 'password') throw authError(400, 'validation_failed', 'unsupported_grant_type');
      const user = await findUserByEmail(session, textOf(body.email) ?? '');
      // Runs for an unknown address too, with null in place of the stored password. Both an
      // unknown address and a wrong password then end in the same answer.
      const matches = await isPassword(textOf(body.password) ?? '', user?.encrypted_password ?? null);
      if (!user || !matches) throw invalidLogin();
      // Comes after the password check, so only somebody who knows the password learns that the
      // address is unconfirmed.
      if (!user.email_confirmed_at) throw authError(400, 'email_not_confirmed', 'Email not confirmed');
      return json(200, await this.sessions.open(session, user, 'password'));
    });
  }

  /**
   * Accepts either the token from a link, which identifies its user by itself, or the code typed
   * in by hand, which is looked up together with the e-mail address.
   */
  private async verify(body: Body): Promise<Answer> {
    const type = textOf(body.type) ?? '';
    const hashed = textOf(body.token_hash);
    return this.database.transaction(async (session) => {
      let user: UserRow;
      if (hashed) user = (await takeToken(session, hashed, type)).user;
      else {
        const found = await findUserByEmail(session, textOf(body.email) ?? '');
        // An unknown address and a wrong code give the same error.
        if (!found || !(await takeCode(session, found, textOf(body.token) ?? '', type))) throw expiredCode();
        user = found;
      }
      // Whoever holds the code or token can read the mail of that address, so it counts as
      // confirmed from here on, also after a password reset.
      await changeUser(session, user.id, { confirmed: true });
      // The session records how it began: type "recovery" stays "recovery", and any other type,
      // such as "signup", becomes "otp".
      return json(200, await this.sessions.open(session, user, type === 'recovery' ? 'recovery' : 'otp'));
    });
  }

  /** The link of an e-mail: signs in and goes back to the app. */
  private async followLink(request: Request): Promise<Answer> {
    // An address that may not be returned to is replaced by this service's own origin, so the
    // person still lands somewhere.
    const returnTo = returnAddressOf(request.query.get('redirect_to')) ?? this.origin;
    const type = request.query.get('type') ?? '';
    try {
      return await this.database.transaction(async (session) => {
        const taken = await takeToken(session, request.query.get('token') ?? '', type);
        await changeUser(session, taken.user.id, { confirmed: true });
        // A client that sent a challenge gets a code in the query and fetches the session with its
        // verifier. Without one, the tokens themselves go into the fragment, which a browser does
        // not send to the server.
        if (taken.code_challenge) {
          return redirect(
            withParameters(returnTo, { code: await issueAuthCode(session, taken.user.id, type, taken) }),
          );
        }
        const granted = await this.sessions.open(session, taken.user, 'otp');
        const fragment = new URLSearchParams({
          access_token: granted.access_token,
          expires_in: String(granted.expires_in),
          refresh_token: granted.refresh_token,
          token_type: 'bearer',
          type,
        });
        return redirect(`${returnTo}#${fragment}`);
      });
    } catch (error) {
      // A person has opened this link in a browser, so a refusal leads back to the app with the
      // error in the query. Every HttpError is reported as an expired link; anything else is a
      // real failure and is passed on.
      if (!(error instanceof HttpError)) throw error;
      return redirect(
        withParameters(returnTo, {
          error: 'access_denied',
          error_code: 'otp_expired',
          error_description: 'Email link is invalid or has expired',
        }),
      );
    }
  }

  private async send(
    session: Session,
    user: UserRow,
    purpose: keyof typeof SUBJECTS,
    returnTo?: string,
    challenge: Challenge = {},
  ): Promise<void> {
    // Code and token belong to the same issue: the code is for typing in, the token for the link.
    // The link is left out, and the text does not mention it, when there is no address to return
    // to.
    const { code, token } = await issueOneTimeToken(session, user, purpose, challenge);
    this.mailbox.deliver({
      to: user.email ?? '',
      subject: SUBJECTS[purpose],
      text: `Enter this code in the app${returnTo ? ', or open the link' : ''}. It works for one hour.`,
      code,
      ...(returnTo ? { link: this.linkOf(token, purpose, returnTo) } : {}),
    });
  }

  /**
   * The parameter names must stay those that followLink reads: token, type and redirect_to.
   */
  private linkOf(token: string, type: OneTimePurpose, returnTo?: string): string {
    const query = new URLSearchParams({ token, type, ...(returnTo ? { redirect_to: returnTo } : {}) });
    return `${this.origin}/auth/v1/verify?${query}`;
  }

  /** Answers the same for an address without an account, so that nobody learns who has one. */
  private sendIfKnown(body: Body, purpose: keyof typeof SUBJECTS, returnTo?: string): Promise<Answer> {
    const email = emailOf(body.email);
    return this.database.transaction(async (session) => {
      const user = await findUserByEmail(session, email);
      // A confirmed address needs no second confirmation mail, so "signup" sends nothing for it,
      // while "recovery" does. The answer is the same empty object in either case.
      if (user && !(purpose === 'signup' && user.email_confirmed_at)) {
        await this.send(session, user, purpose, returnTo, challengeOf(body));
      }
      return json(200, {});
    });
  }

  private changeOwnUser(claims: Claims | null, body: Body, returnTo?: string): Promise<Answer> {
    return this.withUser(claims, async (session, user) => {
      const password = textOf(body.password);
      // Compares with the stored password first, because a change to the same one is refused.
      if (password && (await isPassword(password, user.encrypted_password))) {
        throw authError(422, 'same_password', 'New password should be different from the old password.');
      }
      // Fields that the request leaves out are passed as undefined. The flag for confirmation is
      // true only when an address is sent and needs no confirming; a change of password alone
      // passes false.
      const changed = await changeUser(
        session,
        user.id,
        {
          password,
          email: body.email ? emailOf(body.email) : undefined,
          userData: body.data,
          confirmed: Boolean(body.email) && !this.confirmsEmail(),
        },
        claims?.session_id,
      );
      // The mail is addressed from the row that changeUser returned, not from the one read before
      // the change.
      if (body.email && this.confirmsEmail()) {
        await this.send(session, changed, 'signup', returnTo, challengeOf(body));
      }
      return json(200, publicUser(changed));
    });
  }

  private createUser(claims: Claims | null, body: Body): Promise<Answer> {
    // The role is checked before anything is read from the body. Further down, only a literal true
    // in email_confirm confirms the address; the text "true" does not.
    if (claims?.role !== 'service_role') throw authError(403, 'not_admin', 'User not allowed');
    return this.database.transaction(async (session) =>
      json(
        200,
        publicUser(
          await createUser(session, {
            email: emailOf(body.email),
            confirmed: body.email_confirm === true,
            appData: body.app_metadata,
          }),
        ),
      ),
    );
  }

  /** Makes a link for edge functions, which send it themselves. An address without an account gets one. */
  private generateLink(claims: Claims | null, body: Body, returnTo?: string): Promise<Answer> {
    if (claims?.role !== 'service_role') throw authError(403, 'not_admin', 'User not allowed');
    if (body.type !== 'magiclink') {
      throw authError(400, 'validation_failed', 'Invalid email action link type requested');
    }
    const email = emailOf(body.email);
    return this.database.transaction(async (session) => {
      // The new account starts unconfirmed and is confirmed once the link is followed or the code
      // is verified.
      const user =
        (await findUserByEmail(session, email)) ?? (await createUser(session, { email, confirmed: false }));
      const { code, token } = await issueOneTimeToken(session, user, 'magiclink');
      // The same token is returned inside the link and by itself, so the caller can mail the link
      // or build its own. Without a return address the link carries none, and followLink then
      // falls back to the same origin that is reported here.
      return json(200, {
        ...publicUser(user),
        action_link: this.linkOf(token, 'magiclink', returnTo),
        email_otp: code,
        hashed_token: token,
        verification_type: 'magiclink',
        redirect_to: returnTo ?? this.origin,
      });
    });
  }
}
