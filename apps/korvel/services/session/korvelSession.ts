import type { KorvelRole, KorvelSession } from '@/apps/korvel/offline/session/records';

export type { KorvelRole, KorvelSession } from '@/apps/korvel/offline/session/records';

export async function getKorvelSession(): Promise<KorvelSession | null> {
  return null;
}

export function clearKorvelSessionMemory(): void {}

export function primeKorvelSessionMemory(_session: KorvelSession | null): void {}

/** Nothing when the account carries a role that this app does not know: it gets no access. */
export function resolveKorvelRole(_email: string | undefined, _requestedRole: unknown): KorvelRole | null {
  return null;
}
