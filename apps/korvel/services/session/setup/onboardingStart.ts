import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { getCurrentAuthSession } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { listOwnerBusinesses } from '@/apps/korvel/services/workspace/ownerBusinesses';

export interface OnboardingOwner {
  /** Nothing more is asked of an owner who is signed in: the business joins their account. */
  entry: 'device' | 'account';
  /** False when the entry is settled already. */
  canChooseEntry: boolean;
  email: string;
  name: string;
}

/** Who is about to set up a business here, from what brought them to the page. */
export async function findOnboardingOwner(link: {
  email: string;
  isAdding: boolean;
}): Promise<OnboardingOwner> {
  const [session, auth] = await Promise.all([
    loadVerifiedKorvelSession().catch(() => null),
    getCurrentAuthSession().catch(() => null),
  ]);
  const owner = link.isAdding && session?.role === 'owner' ? session : null;
  const email = (link.email || owner?.email || '').trim().toLowerCase();
  const made = (await listOwnerBusinesses()).find(({ ownerUserId }) => ownerUserId === owner?.userId);
  const name = made?.ownerName || owner?.firstName || '';
  const isSignedIn = auth?.user && (owner?.userId === auth.user.id || (email && auth.user.email === email));
  if (isSignedIn || (owner && !email)) return { entry: 'device', canChooseEntry: false, email, name };
  if (owner) return { entry: 'account', canChooseEntry: false, email, name };
  return { entry: email ? 'account' : 'device', canChooseEntry: true, email, name };
}
