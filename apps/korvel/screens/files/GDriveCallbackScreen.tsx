import { router } from 'expo-router';
import { useEffect } from 'react';
import { clinicCalendar } from '@/apps/korvel/services/clinic/calendar';
import { fetchAndStoreEmail } from '@/apps/korvel/services/printing/google/googleAccount';
import {
  consumeGoogleConnectReturnPath,
  exchangeCode,
  getRedirectUri,
  isTovaniConnectionResult,
} from '@/apps/korvel/services/printing/google/googleAuthorization';
import { storeTokens } from '@/apps/korvel/services/printing/google/googleTokens';
import { fillText } from '@/platform/values/filledText';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { type GoogleAnswer, GoogleAnswerPage, oncePerCode, useOutcome } from './GoogleAnswerPage';

const SETTINGS = '/korvel/settings';
const TIME_TO_READ_MS = 900;

type Phase = { name: 'success'; returnPath: string } | { name: 'error'; returnPath: string; reason: string };

const finish = oncePerCode(async ({ code, error, state }): Promise<Phase> => {
  let returnPath = SETTINGS;
  try {
    if (error) throw new Error(fillText('Google declined access: {error}', { error }));
    if (!code) throw new Error('No authorization code received from Google.');
    returnPath = (await consumeGoogleConnectReturnPath()) || SETTINGS;
    const result = await exchangeCode(code, getRedirectUri(), state);
    if (!isTovaniConnectionResult(result)) {
      await storeTokens(result);
      await fetchAndStoreEmail(result.accessToken);
      if (returnPath.includes('clinic-appointments')) clinicCalendar.syncPending().catch(() => undefined);
    }
    return { name: 'success', returnPath };
  } catch (failure) {
    const reason = (failure instanceof Error && failure.message) || 'Unknown error';
    return { name: 'error', returnPath, reason };
  }
});

/** Where Google sends the browser back to. It opens without a session. */
export function GDriveCallbackScreen(answer: GoogleAnswer) {
  const phase = useOutcome(finish, answer);
  const done = phase?.name === 'success' ? phase.returnPath : undefined;
  useEffect(() => {
    if (!done) return;
    const timer = setTimeout(() => router.replace(done as '/'), TIME_TO_READ_MS);
    return () => clearTimeout(timer);
  }, [done]);

  return (
    <GoogleAnswerPage>
      {!phase ? (
        <KitEmptyState
          title="Connecting Google Drive…"
          subtitle="Please wait while we finish setting up backup access."
        >
          <LoadingSpinner />
        </KitEmptyState>
      ) : phase.name === 'success' ? (
        <KitEmptyState
          title="Google Drive Connected"
          subtitle={
            phase.returnPath.startsWith('/tovani')
              ? 'Google Drive is authorized. Returning to the firm workspace to finish linking its shared folder…'
              : 'Your business data can now be backed up to Google Drive. Returning to Settings…'
          }
        />
      ) : (
        <KitEmptyState
          title="Connection Failed"
          subtitle={phase.reason}
          action={{
            label: '← Back to Settings',
            onPress: () => router.replace(phase.returnPath as '/'),
          }}
        />
      )}
    </GoogleAnswerPage>
  );
}
