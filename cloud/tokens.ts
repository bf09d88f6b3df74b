import { createHmac, timingSafeEqual } from 'node:crypto';

export type ApiRole = 'anon' | 'authenticated' | 'service_role';

export interface Claims {
  role: ApiRole;
  sub?: string;
  email?: string;
  session_id?: string;
  iss?: string;
  iat?: number;
  exp?: number;
  [name: string]: unknown;
}

export class TokenError extends Error {
  constructor(readonly reason: 'malformed' | 'expired') {
    super(reason === 'expired' ? 'JWT expired' : 'JWSError JWSInvalidSignature');
  }
}

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');

const ROLES: readonly string[] = ['anon', 'authenticated', 'service_role'];

/** Signs and checks the access tokens of one server with its own key. */
export class TokenSigner {
  private readonly endedSessions = new Set<string>();

  constructor(private readonly secret: string) {}

  /** The tokens of these sessions end at once, whatever time they still had. */
  expireSessions(ids: readonly string[]): void {
    for (const id of ids) this.endedSessions.add(id);
  }

  sign(claims: Claims): string {
    const body = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
    return `${body}.${this.mac(body)}`;
  }

  /** The claims of a token that this server signed; throws for any other and for one that has run out. */
  verify(token: string): Claims {
    const [header, payload, signature, ...more] = token.split('.');
    if (!header || !payload || !signature || more.length) throw new TokenError('malformed');
    const expected = Buffer.from(this.mac(`${header}.${payload}`));
    const given = Buffer.from(signature);
    if (given.length !== expected.length || !timingSafeEqual(given, expected))
      throw new TokenError('malformed');
    const claims = JSON.parse(Buffer.from(payload, 'base64url').toString()) as Claims;
    if (!ROLES.includes(claims.role)) throw new TokenError('malformed');
    if (claims.exp !== undefined && claims.exp * 1000 <= Date.now()) throw new TokenError('expired');
    if (this.endedSessions.has(claims.session_id ?? '')) throw new TokenError('expired');
    return claims;
  }

  private mac(body: string): string {
    return createHmac('sha256', this.secret).update(body).digest('base64url');
  }
}
