import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { hasMatchingSupabaseKorvelSession } from '@/apps/korvel/services/sync/cloudSession';
import { onConnectivityChange } from '@/apps/korvel/services/sync/connectivity';
import { appState } from '@/platform/appState';
import { openCloud } from '@/platform/openCloud';
import { signOutCurrentUser } from './cloudAuthService';
import { clearKorvelSessionMemory } from './korvelSession';
import { setLocalAccountStatus } from './localAccounts';

interface OwnMembership {
  business_id: string;
  status: string;
}

async function readOwnMemberships(userId: string): Promise<OwnMembership[]> {
  const cloud = await openCloud();
  if (!cloud) return [];
  const { data, error } = await cloud
    .from('korvel_users')
    .select('business_id, status')
    .eq('auth_user_id', userId)
    .returns<OwnMembership[]>();
  if (error) throw error;
  return data;
}

const isActive = ({ status }: OwnMembership) => status === 'active';

/** False when the business has ended the membership; one that it does not know has not been ended. */
async function isStillMember({ userId, email, businessId }: KorvelSession): Promise<boolean> {
  const memberships = await readOwnMemberships(userId);
  const here = memberships.filter((membership) => membership.business_id === businessId);
  if (here.length === 0 || here.some(isActive)) return true;
  if (email && !memberships.some(isActive)) {
    // The device's own note, which an offline login goes by.
    await setLocalAccountStatus(email, here[0]?.status === 'terminated' ? 'terminated' : 'suspended');
  }
  return false;
}

async function listen(userId: string, onChange: () => void): Promise<() => void> {
  const cloud = await openCloud();
  if (!cloud) return () => {};
  const ownRows = {
    event: '*',
    schema: 'public',
    table: 'korvel_users',
    filter: `auth_user_id=eq.${userId}`,
  } as const;
  const channel = cloud.channel(`korvel-own-memberships-${userId}-${Date.now()}`);
  channel.on('postgres_changes', ownRows, onChange).subscribe();
  return () => void cloud.removeChannel(channel);
}

/**
 * Signs a member of staff out whom the business no longer lets in: within a moment, or as soon as the device reaches
 * the cloud again. Their unsent work stays for whoever works there next. Answers how to stop.
 */
export function watchMembership(session: KorvelSession, onEnded: () => void): () => void {
  let stopped = false;
  let stopListening = () => {};

  async function check() {
    if (!(await hasMatchingSupabaseKorvelSession(session)) || (await isStillMember(session))) return;
    if (stopped) return;
    stop();
    await signOutCurrentUser().catch(() => undefined);
    clearKorvelSessionMemory();
    onEnded();
  }
  const checkQuietly = () => {
    if (!stopped) check().catch(() => undefined);
  };

  const stopNetwork = onConnectivityChange((online) => online && checkQuietly());
  const stopPhases = appState.subscribe((phase) => phase === 'active' && checkQuietly());
  listen(session.userId, checkQuietly).then(
    (stopChannel) => {
      stopListening = stopChannel;
      if (stopped) stopChannel();
    },
    () => undefined,
  );

  function stop() {
    stopped = true;
    stopNetwork();
    stopPhases();
    stopListening();
  }
  return stop;
}
