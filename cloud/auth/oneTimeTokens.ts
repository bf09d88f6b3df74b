import { randomBytes, randomInt } from 'node:crypto';
import { expiredCode } from '@/cloud/auth/errors';
import { hashToken } from '@/cloud/auth/sessions';
import { requireUser, type UserRow } from '@/cloud/auth/users';
import type { Session } from '@/cloud/database';

export type OneTimePurpose = 'signup' | 'recovery' | 'magiclink';

export interface OneTimeToken {
  /** Six digits that a person types. */
  code: string;
  /** The text that a link carries. */
  token: string;
}

const LIFETIME_MINUTES = 60;

export interface Challenge {
  code_challenge?: string;
  code_challenge_method?: string;
}

/** Makes a token for one purpose; an earlier one for the same purpose stops working. */
export async function issueOneTimeToken(
  session: Session,
  user: UserRow,
  purpose: OneTimePurpose,
  challenge: Challenge = {},
): Promise<OneTimeToken> {
  const code = String(randomInt(0, 1_000_000)).padStart(6, '0');
  const token = randomBytes(28).toString('hex');
  await session.rows(
    `insert into auth.one_time_tokens (user_id, token_type, token_hash, code_hash, code_challenge,
       code_challenge_method, expires_at)
     values ($1::uuid, $2, $3, $4, $5, $6, now() + make_interval(mins => ${LIFETIME_MINUTES}))
     on conflict (user_id, token_type) do update set token_hash = excluded.token_hash, code_hash = excluded.code_hash,
       code_challenge = excluded.code_challenge, code_challenge_method = excluded.code_challenge_method,
       expires_at = excluded.expires_at, created_at = now()`,
    [
      user.id,
      purpose,
      hashToken(token),
      hashToken(`${user.id}:${code}`),
      challenge.code_challenge ?? null,
      challenge.code_challenge_method ?? null,
    ],
  );
  return { code, token };
}

interface TokenRow extends Challenge {
  id: string;
  user_id: string;
}

/** Uses up the token of a link. */
export async function takeToken(
  session: Session,
  token: string,
  type: string,
): Promise<TokenRow & { user: UserRow }> {
  const [row] = await session.rows<TokenRow>(
    `delete from auth.one_time_tokens where token_hash = $1 and token_type = $2 and expires_at > now()
     returning *`,
    [hashToken(token), type],
  );
  if (!row) throw expiredCode();
  return { ...row, user: await requireUser(session, row.user_id) };
}

/** Uses up a typed code. As in a hosted project wrong ones are not counted: that is for whoever lets people try. */
export async function takeCode(
  session: Session,
  user: UserRow,
  code: string,
  type: string,
): Promise<boolean> {
  const used = await session.rows(
    `delete from auth.one_time_tokens where user_id = $1::uuid and token_type = $2
       and code_hash = $3 and expires_at > now() returning id`,
    [user.id, type, hashToken(`${user.id}:${code}`)],
  );
  return used.length > 0;
}
