import { isKorvelRole, type KorvelRole } from '@/apps/korvel/offline/session/roles';
import { clearKorvelSessionMemory, sessionGeneration } from '@/apps/korvel/offline/session/sessionMemory';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  hasExplicitKorvelLogout,
  loadVerifiedKorvelSession,
} from '@/apps/korvel/offline/session/verifiedSession';
import type { BusinessVerticalId, SelectedBusinessBranch } from '@/apps/korvel/offline/workspace/types';
import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { enterMembership } from '@/apps/korvel/services/session/accounts/membership';
import {
  type AuthUser,
  getCurrentAuthSession,
} from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { getDeviceMode, isSeatDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import { readInstalledVertical } from '@/apps/korvel/services/workspace/installedVertical';
import {
  getSelectedBusinessBranch,
  setSelectedBusinessBranch,
} from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { markPerf, measurePerf } from '@/platform/app/perf';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { withinTime } from '@/platform/values/withinTime';

const SESSION_MEMO_MS = 60_000;
const LOGOUT_MEMO_MS = 5_000;
/** The cloud has yet to say where somebody works: that is asked again soon, though not with every question. */
const UNANSWERED_MEMO_MS = 2_000;
const MEMBERSHIP_MS = 10_000;

const demoRoles: readonly KorvelRole[] = ['owner', 'cashier', 'customer_service'];

interface Memo<T> {
  value: T;
  readAt: number;
  generation: number;
}

/** Undefined: the cloud did not answer in time, or not at all. Null: it says that they work nowhere, or nobody is signed in. */
type Answer = KorvelSession | null | undefined;

let sessionMemo: Memo<Answer> | undefined;
let logoutMemo: Memo<boolean> | undefined;
let resolving: { answer: Promise<Answer>; generation: number } | undefined;
let entering: { userId: string; answer: Promise<KorvelSession | null> } | undefined;

/** A clock that was set back makes no memory younger. */
const isFresh = (memo: Memo<unknown>, forMs: number) =>
  memo.generation === sessionGeneration() && Math.abs(Date.now() - memo.readAt) < forMs;

async function isSignedOut(): Promise<boolean> {
  if (logoutMemo && isFresh(logoutMemo, LOGOUT_MEMO_MS)) return logoutMemo.value;
  const generation = sessionGeneration();
  const value = await measurePerf('korvel-session:explicit-logout-check', hasExplicitKorvelLogout);
  logoutMemo = { value, readAt: Date.now(), generation };
  return value;
}

/**
 * An account without a role of its own is an owner's. One with a role that this app does not know has none,
 * and so gets no access.
 */
export function resolveKorvelRole(email: string | undefined, requestedRole: unknown): KorvelRole | null {
  if (isKorvelRole(requestedRole)) return requestedRole;
  if (requestedRole !== undefined && requestedRole !== null) return null;
  const demo = buildSettings.demoEmails.findIndex(
    (address) => address.toLowerCase() === email?.toLowerCase(),
  );
  return demoRoles[demo] ?? 'owner';
}

const placeOf = ({ userId, businessId, branchId, role, businessVertical }: KorvelSession) => ({
  userId,
  businessId,
  branchId,
  role,
  businessVertical,
});

function worksWhere(session: KorvelSession, selected: SelectedBusinessBranch | null): boolean {
  return (
    selected?.userId === session.userId &&
    selected.businessId === session.businessId &&
    selected.branchId === session.branchId &&
    selected.role === session.role &&
    selected.businessVertical === session.businessVertical
  );
}

/** A device or an edition that is meant for one place: the sign-in decides, and the selection follows it. */
async function staySignedInPlace(
  verified: KorvelSession,
  selected: SelectedBusinessBranch | null,
  installedVertical: BusinessVerticalId | undefined,
): Promise<KorvelSession> {
  if (!worksWhere(verified, selected)) await setSelectedBusinessBranch(placeOf(verified));
  return installedVertical ? { ...verified, businessVertical: installedVertical } : verified;
}

/**
 * On every other device the person may have moved on since the sign-in, or work in two browser tabs at once: their
 * selection decides, as a whole. Their role in one branch is none in another.
 */
function followSelection(verified: KorvelSession, selected: SelectedBusinessBranch | null): KorvelSession {
  if (selected?.userId !== verified.userId || verified.role === 'owner_monitor') return verified;
  const { businessId, branchId, role } = selected;
  const businessVertical = selected.businessVertical ?? verified.businessVertical;
  if (role === 'schedule_supervisor' && !getBusinessVertical(businessVertical).hasSchedules) {
    setSelectedBusinessBranch(placeOf(verified)).catch(() => undefined);
    return verified;
  }
  const sameBusiness = businessId === verified.businessId;
  return {
    ...verified,
    businessId,
    branchId,
    role,
    businessVertical,
    businessName: sameBusiness ? verified.businessName : undefined,
    branchName: sameBusiness && branchId === verified.branchId ? verified.branchName : undefined,
  };
}

/**
 * Opens a session for somebody who is signed in to the cloud, but whose saved session has run out. What their
 * account says about itself they can change themselves: only a membership gives rights.
 */
async function sessionOfAuthUser({ id: userId, email = '' }: AuthUser): Promise<Answer> {
  // On a slow line the first question is still under way, and its answer opens the session for good.
  if (entering?.userId !== userId) {
    const asked = { userId, answer: enterMembership({ userId, email }) };
    const forget = () => {
      if (entering === asked) entering = undefined;
    };
    asked.answer.then(forget, forget);
    entering = asked;
  }
  return withinTime(entering.answer, MEMBERSHIP_MS, 'membership_late').catch(() => undefined);
}

async function resolveSession(): Promise<Answer> {
  const [signedOut, selected, verified, deviceMode] = await Promise.all([
    isSignedOut(),
    measurePerf('korvel-session:selected-branch', getSelectedBusinessBranch),
    measurePerf('korvel-session:verified-local-session', loadVerifiedKorvelSession),
    measurePerf('korvel-session:device-mode', getDeviceMode),
  ]);
  if (signedOut) return null;
  if (verified) {
    const installedVertical = readInstalledVertical(verified.businessVertical);
    const dedicatedStaff = installedVertical !== undefined && verified.role !== 'owner';
    return isSeatDeviceMode(deviceMode) || dedicatedStaff
      ? staySignedInPlace(verified, selected, installedVertical)
      : followSelection(verified, selected);
  }
  const auth = isSupabaseConfigured
    ? await measurePerf('korvel-session:auth-session', getCurrentAuthSession).catch(() => null)
    : null;
  markPerf('korvel-session:context-result', {
    hasAuthUser: Boolean(auth?.user),
    hasSelectedContext: Boolean(selected),
  });
  return auth?.user ? sessionOfAuthUser(auth.user) : loadVerifiedKorvelSession();
}

/** Who works here, and where; null when nobody is signed in. */
export async function getKorvelSession(): Promise<KorvelSession | null> {
  const memo = sessionMemo;
  if (memo && isFresh(memo, memo.value === undefined ? UNANSWERED_MEMO_MS : SESSION_MEMO_MS)) {
    if (!(await isSignedOut())) return memo.value ?? null;
    clearKorvelSessionMemory();
    return null;
  }
  const generation = sessionGeneration();
  if (resolving?.generation === generation) return (await resolving.answer) ?? null;
  const resolution = { answer: resolveSession(), generation };
  resolving = resolution;
  try {
    const value = await resolution.answer;
    if (resolving === resolution) sessionMemo = { value, readAt: Date.now(), generation };
    return value ?? null;
  } finally {
    if (resolving === resolution) resolving = undefined;
  }
}
