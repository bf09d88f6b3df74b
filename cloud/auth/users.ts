import { randomUUID } from 'node:crypto';
import { authError, userNotFound } from '@/cloud/auth/errors';
import { hashPassword } from '@/cloud/auth/passwords';
import type { Session } from '@/cloud/database';

export interface UserRow {
  id: string;
  email: string | null;
  phone: string | null;
  encrypted_password: string | null;
  email_confirmed_at: string | null;
  last_sign_in_at: string | null;
  raw_app_meta_data: Record<string, unknown>;
  raw_user_meta_data: Record<string, unknown>;
  is_anonymous: boolean;
  created_at: string;
  updated_at: string;
  identities: Identity[];
}

interface Identity {
  id: string;
  user_id: string;
  provider: string;
  provider_id: string;
  identity_data: Record<string, unknown>;
  created_at: string;
  updated_at: string;
  last_sign_in_at: string | null;
}

const USER = `
select to_jsonb(u) || jsonb_build_object('identities', coalesce(
  (select jsonb_agg(i order by i.created_at) from auth.identities i where i.user_id = u.id), '[]')) as user
from auth.users u`;

async function findUser(session: Session, where: string, value: string): Promise<UserRow | null> {
  const [row] = await session.rows<{ user: UserRow }>(`${USER} where ${where}`, [value]);
  return row?.user ?? null;
}

const findUserById = (session: Session, id: string) => findUser(session, 'u.id = $1::uuid', id);
export const findUserByEmail = (session: Session, email: string) =>
  findUser(session, 'u.email = lower(btrim($1))', email);

export const emailOf = (value: unknown): string => {
  const email = typeof value === 'string' ? value.trim().toLowerCase() : '';
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) {
    throw authError(400, 'validation_failed', 'Unable to validate email address: invalid format');
  }
  return email;
};

export function requireUsablePassword(password: string): void {
  if (password.length < 8) {
    throw authError(422, 'weak_password', 'Password should be at least 8 characters.');
  }
}

export interface NewUser {
  email?: string | null;
  password?: string | null;
  confirmed: boolean;
  userData?: unknown;
  /** What only the project, and not the user, may say of a user. */
  appData?: unknown;
  provider?: string;
  providerId?: string;
}

export async function createUser(session: Session, user: NewUser): Promise<UserRow> {
  if (user.email && (await findUserByEmail(session, user.email))) {
    throw authError(422, 'email_exists', 'A user with this email address has already been registered');
  }
  const provider = user.provider ?? 'email';
  const appData = { ...(user.email && { provider, providers: [provider] }), ...(user.appData ?? {}) };
  const [row] = await session.rows<{ id: string }>(
    `insert into auth.users (email, encrypted_password, email_confirmed_at, raw_app_meta_data, raw_user_meta_data,
       is_anonymous)
     values ($1, $2, case when $3::boolean then now() end, $4::jsonb, $5::jsonb, $6::boolean) returning id`,
    [
      user.email ?? null,
      user.password ? await hashPassword(user.password) : null,
      String(user.confirmed),
      JSON.stringify(appData),
      JSON.stringify(user.userData ?? {}),
      String(!user.email),
    ],
  );
  if (!row) throw userNotFound();
  if (user.email)
    await addIdentity(session, row.id, provider, user.providerId ?? row.id, { email: user.email });
  return requireUser(session, row.id);
}

export async function addIdentity(
  session: Session,
  userId: string,
  provider: string,
  providerId: string,
  data: Record<string, unknown>,
): Promise<void> {
  await session.rows(
    `insert into auth.identities (user_id, provider, provider_id, identity_data, last_sign_in_at)
     values ($1::uuid, $2, $3, $4::jsonb, now()) on conflict (provider, provider_id) do nothing`,
    [userId, provider, providerId, JSON.stringify({ ...data, sub: providerId })],
  );
  await session.rows(
    `update auth.users set raw_app_meta_data = raw_app_meta_data || jsonb_build_object('providers',
       (select jsonb_agg(distinct provider) from auth.identities where user_id = $1::uuid)) where id = $1::uuid`,
    [userId],
  );
}

export async function requireUser(session: Session, id: string): Promise<UserRow> {
  const user = await findUserById(session, id);
  if (!user) throw userNotFound();
  return user;
}

export interface UserChange {
  email?: string;
  password?: string;
  userData?: unknown;
  confirmed?: boolean;
}

/** A new password ends every other session: whoever is still signed in has to know it. */
export async function changeUser(
  session: Session,
  id: string,
  change: UserChange,
  ownSession: string | null = null,
): Promise<UserRow> {
  if (change.password !== undefined) {
    requireUsablePassword(change.password);
    await session.rows(
      'delete from auth.sessions where user_id = $1::uuid and id is distinct from $2::uuid',
      [id, ownSession],
    );
  }
  if (change.email) {
    const other = await findUserByEmail(session, change.email);
    if (other && other.id !== id) {
      throw authError(422, 'email_exists', 'A user with this email address has already been registered');
    }
  }
  await session.rows(
    `update auth.users set
       email = coalesce($2, email),
       encrypted_password = coalesce($3, encrypted_password),
       raw_user_meta_data = raw_user_meta_data || coalesce($4::jsonb, '{}'),
       email_confirmed_at = case
         when $5::boolean then coalesce(email_confirmed_at, now())
         when $2 <> email then null
         else email_confirmed_at
       end,
       is_anonymous = is_anonymous and $2 is null,
       updated_at = now()
     where id = $1::uuid`,
    [
      id,
      change.email ?? null,
      change.password === undefined ? null : await hashPassword(change.password),
      change.userData === undefined ? null : JSON.stringify(change.userData),
      String(Boolean(change.confirmed)),
    ],
  );
  if (change.email) await addIdentity(session, id, 'email', id, { email: change.email });
  return requireUser(session, id);
}

/** A user as the client library shows it: never the password's hash. */
export const publicUser = (user: UserRow) => ({
  id: user.id,
  aud: 'authenticated',
  role: 'authenticated',
  email: user.email ?? '',
  email_confirmed_at: user.email_confirmed_at ?? undefined,
  confirmed_at: user.email_confirmed_at ?? undefined,
  phone: user.phone ?? '',
  last_sign_in_at: user.last_sign_in_at ?? undefined,
  app_metadata: user.raw_app_meta_data,
  user_metadata: user.raw_user_meta_data,
  identities: user.identities.map((identity) => ({
    ...identity,
    identity_id: identity.id,
    id: identity.provider_id,
  })),
  created_at: user.created_at,
  updated_at: user.updated_at,
  is_anonymous: user.is_anonymous,
});

/** Looks like the answer to a first sign-up, for an address that has an account. */
export const newcomer = (email: string, userData: unknown) => {
  const now = new Date().toISOString();
  return {
    id: randomUUID(),
    aud: 'authenticated',
    role: '',
    email,
    phone: '',
    app_metadata: { provider: 'email', providers: ['email'] },
    user_metadata: userData ?? {},
    identities: [],
    created_at: now,
    updated_at: now,
    is_anonymous: false,
  };
};
