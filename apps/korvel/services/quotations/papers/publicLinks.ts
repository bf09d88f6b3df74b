import { type PublicLink, publicLinks } from '@/apps/korvel/offline/printing/paperRecords';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { getOpenPasswordlessWorkspace } from '@/apps/korvel/services/session/accounts/passwordlessWorkspaces';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { KORVEL_WEB_APP_URL } from '@/apps/korvel/services/updates/addresses';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { newUuid } from '@/platform/values/newUuid';

/** A link that somebody may open who has no account. */
export interface PlenboAccessLink {
  id: string;
  token: string;
  url: string;
  /** The same, for a code on paper: the answer says by which way it came. */
  qrUrl: string;
  expiresAt: string;
  createdAt: string;
}

/** Without a web address there is no page that a link could lead to. */
export const hasPublicPages = KORVEL_WEB_APP_URL !== null && isSupabaseConfigured;

const PAGES = {
  quotation: 'accept-quotation',
  statement: 'acknowledge-statement',
  bill: 'view-bill',
} as const;
/** Quotations and bills are looked up for years; whoever has a statement knows what its customer owes. */
const VALID_DAYS = { quotation: 3650, statement: 30, bill: 3650 } as const;
const DAY_MS = 24 * 60 * 60 * 1000;

/** These addresses stand in codes on paper, for ten years. */
export const plenboPublicUrl = (page: string, params: Readonly<Record<string, string>>): string =>
  `${KORVEL_WEB_APP_URL ?? ''}/plenbo/${page}?${new URLSearchParams(params)}`;

export function accessLinkOf({ id, token, about, expiresAt, createdAt }: PublicLink): PlenboAccessLink {
  const url = (method: string) =>
    plenboPublicUrl(PAGES[about], about === 'bill' ? { token } : { token, method });
  return { id, token, url: url('secure_link'), qrUrl: url('qr'), expiresAt, createdAt };
}

export interface LinkedRecord extends BranchScope, Pick<PublicLink, 'about' | 'recordId'> {}

const openLinks = async ({ businessId, recordId }: LinkedRecord, together: Together) => {
  const links = await publicLinks.find(
    { businessId },
    { where: 'record_id = ?', params: [recordId], order: 'created_at DESC' },
    together,
  );
  const now = new Date().toISOString();
  return links.filter(({ revokedAt, expiresAt }) => !revokedAt && expiresAt > now);
};

/** The link that there is, if any. */
export const knownLinkTo = (record: LinkedRecord): Promise<PlenboAccessLink | undefined> =>
  within(undefined, async (together) => {
    const [known] = await openLinks(record, together);
    return known && accessLinkOf(known);
  });

/** The link that there is, or a new one. It leads somewhere as soon as the record is in the cloud. */
export const linkTo = (
  record: LinkedRecord,
  given?: Together,
  validDays?: number,
): Promise<PlenboAccessLink> =>
  within(given, async (together) => {
    if (!KORVEL_WEB_APP_URL) throw new UserActionError('This build has no web address for customers.');
    const [known] = await openLinks(record, together);
    if (known) return accessLinkOf(known);
    const { businessId, branchId, about, recordId } = record;
    const now = Date.now();
    const link: PublicLink = {
      id: newUuid(),
      businessId,
      branchId,
      about,
      recordId,
      token: newUuid(),
      createdAt: new Date(now).toISOString(),
      expiresAt: new Date(now + (validDays ?? VALID_DAYS[about]) * DAY_MS).toISOString(),
      updatedAt: '',
    };
    await publicLinks.save([link], together);
    return accessLinkOf(link);
  });

/** Nothing of a shop without an account is anywhere but on its device. */
export const canBeRead = async (): Promise<boolean> =>
  hasPublicPages && (await getOpenPasswordlessWorkspace()) === null;

/** The same, for somebody who hands it out now: it has to lead somewhere. */
export async function linkToShow(record: LinkedRecord): Promise<PlenboAccessLink> {
  if (!(await canBeRead())) {
    throw new UserActionError(
      'Nobody could open the link yet: your shop is on this device alone. Add an email and a password first.',
    );
  }
  return linkTo(record);
}

/** Ends all links to it, for somebody who should not have had one, and makes another. */
export const renewLink = (record: LinkedRecord): Promise<PlenboAccessLink> =>
  within(undefined, async (together) => {
    const revokedAt = new Date().toISOString();
    const known = await openLinks(record, together);
    await publicLinks.save(
      known.map((link) => ({ ...link, revokedAt })),
      together,
    );
    return linkTo(record, together);
  });
