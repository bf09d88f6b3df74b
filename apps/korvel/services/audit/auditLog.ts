import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { randomLetters } from '@/platform/values/randomLetters';

const KEPT = 500;

/** Keeps what this device has told itself, newest first. */
export function createAuditLog<T>(key: string) {
  const log = createJsonStore<T[]>({
    key,
    owner: 'log',
    defaults: () => [],
    normalize: (stored) => (Array.isArray(stored) ? stored : []),
  });
  return {
    list: log.load,
    async add(entry: T): Promise<T> {
      await log.update((entries) => [entry, ...entries].slice(0, KEPT));
      return entry;
    },
  };
}

export const shortId = (prefix: string): string => `${prefix}-${Date.now().toString(36)}-${randomLetters(5)}`;

export interface AuditActor {
  userId?: string;
  email?: string;
  businessId?: string;
  branchId?: string;
}

/** Who did something, where and when. */
export interface AuditSignature {
  id: string;
  actorEmail?: string;
  actorUserId?: string;
  businessId?: string;
  branchId?: string;
  createdAt: string;
  syncStatus: 'pending';
  source: 'local_offline';
}

export const signatureOf = (
  kind: string,
  { email, userId, businessId, branchId }: AuditActor = {},
): AuditSignature => ({
  id: shortId(kind),
  actorEmail: email,
  actorUserId: userId,
  businessId,
  branchId,
  createdAt: new Date().toISOString(),
  syncStatus: 'pending',
  source: 'local_offline',
});

/** Who did it, as the trail says. */
export const actorOf = ({
  userId: id,
  firstName,
  email,
  role,
}: Pick<KorvelSession, 'userId' | 'firstName' | 'email' | 'role'>) => ({
  id,
  name: firstName ?? email,
  role,
});

/** The same of a change that names its actor by itself: by name where it is whoever is signed in. */
export async function actorInTrail({ email, userId }: AuditActor = {}) {
  const session = await loadVerifiedKorvelSession().catch(() => null);
  const isHere =
    session && (userId ?? session.userId) === session.userId && (email ?? session.email) === session.email;
  return { id: userId, email, name: isHere ? session.firstName : undefined };
}
