import {
  accessTokenFrom,
  deviceTokens,
  fetchAndStoreEmail,
  forgetEmail,
  getConnectedEmail,
  getNativeGoogleSignin,
  getValidAccessToken,
  readEmail,
  storeEmail,
} from '@/apps/korvel/services/printing/google/googleAccount';
import {
  buildAuthUrl,
  exchangeCode,
  forgetPendingRequest,
  isGDriveConfigured,
  isTovaniConnectionResult,
} from '@/apps/korvel/services/printing/google/googleAuthorization';
import { loadTokens, tokensUnder } from '@/apps/korvel/services/printing/google/googleTokens';
import { requireOwnerAtCounter } from '@/apps/korvel/services/session/rights/ownersDeeds';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { webPage } from '@/platform/page/webPage';
import { keyValueStore } from '@/platform/storage/keyValueStore';

// Papers may go to another account than the backups. Where nobody has chosen one, the business's own takes them. A phone is
// signed in to one account at a time: there they go together, or the next backup would land among the papers.

const EMAIL = 'plenbo.drive.email.v1';
const RETURN_PATH = 'plenbo.drive.return.v1';
const PENDING = { verifier: 'plenbo.drive.pkce.v1', state: 'plenbo.drive.state.v1' };
const DOCUMENTS = '/korvel/reports?tab=documents';

const tokens = tokensUnder('plenbo.drive.oauth.v1');
const ownAccessToken = accessTokenFrom(tokens);

const redirectUri = () => (webPage ? `${webPage.origin()}/plenbo/gdrive-callback` : '');

export const plenboGoogleDriveAuth = {
  /** Null when no connection works. Never fails. */
  accessToken: async (): Promise<string | null> => (await ownAccessToken()) ?? (await getValidAccessToken()),

  connected: async (): Promise<boolean> => (await plenboGoogleDriveAuth.accessToken()) !== null,

  async connectedEmail(): Promise<string | null> {
    const house = await getConnectedEmail();
    if (house && !webPage) return house;
    return (await readEmail(EMAIL)) ?? house;
  },

  /** A browser leaves for Google's page, and comes back to `returnPath`. */
  async begin(returnPath = DOCUMENTS): Promise<void> {
    if (!isGDriveConfigured()) {
      throw new UserActionError('Google Drive is not configured for this build.');
    }
    await requireOwnerAtCounter('google_drive');
    if (webPage) {
      await keyValueStore.setItem(RETURN_PATH, returnPath);
      webPage.goTo(await buildAuthUrl(undefined, redirectUri(), PENDING));
      return;
    }
    if (await loadTokens()) {
      throw new UserActionError(
        'This phone uses one Google account, for backups and papers. Choose another in Settings › Backup & Data.',
      );
    }
    const device = getNativeGoogleSignin();
    if (!device) throw new UserActionError('Google Drive is unavailable in this preview build.');
    await device.checkPlayServices();
    const user = await device.signIn();
    if (user.status === 'cancelled') throw new UserActionError('Google sign-in was cancelled.');
    await (await tokens()).store(deviceTokens(await device.getAccess()));
    if (user.email) await storeEmail(user.email, EMAIL);
  },

  async returnPath(): Promise<string> {
    const path = await keyValueStore.getItem(RETURN_PATH);
    // The path comes from the store of a page: it may lead nowhere but into the app.
    return path?.startsWith('/') && !path.startsWith('//') ? path : DOCUMENTS;
  },

  /** Ends a connection. What was kept for the answer serves one, whatever comes of it. */
  async finishWeb(code: string, state: string): Promise<void> {
    try {
      const answer = await exchangeCode(code, redirectUri(), state, PENDING);
      if (isTovaniConnectionResult(answer)) throw new Error('Google authorization could not be verified.');
      await (await tokens()).store(answer);
      await fetchAndStoreEmail(answer.accessToken, EMAIL);
    } finally {
      await forgetPendingRequest(PENDING);
    }
  },

  /** The business's own account stays connected. */
  async disconnect(): Promise<void> {
    await requireOwnerAtCounter('google_drive_off');
    await (await tokens()).forget();
    await forgetEmail(EMAIL);
    await forgetPendingRequest(PENDING);
  },
};
