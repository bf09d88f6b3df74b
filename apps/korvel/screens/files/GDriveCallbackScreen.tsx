import { router } from 'expo-router';
import { useEffect } from 'react';
import { clinicCalendar } from '@/apps/korvel/services/clinic/calendar';
import { fetchAndStoreEmail } from '@/apps/korvel/services/printing/google/googleAccount';
import {
  consumeGoogleConnectReturnPath,
  exchangeCode,
  getRedirectUri,
  isTovaniConnectionResult,
  readGoogleConnectReturnPath,
} from '@/apps/korvel/services/printing/google/googleAuthorization';
import { storeTokens } from '@/apps/korvel/services/printing/google/googleTokens';
import { fillText } from '@/platform/values/filledText';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { type GoogleAnswer, GoogleAnswerPage, oncePerCode, useOutcome } from './GoogleAnswerPage';

const SETTINGS = '/korvel/settings';
const TIME_TO_READ_MS = 900;

type Phase =
  | { name: 'success'; returnPath: string /** What reached the calendar. */; calendar?: string }
  | { name: 'error'; reason: string };

/** A clinic's calendar asks for the same grant as the backups do. */
const isForCalendar = (path: string | null | undefined) => path?.includes('clinic-appointments') === true;

/** Known before Google's answer is. */
const readOrigin = oncePerCode(readGoogleConnectReturnPath);

const finish = oncePerCode(async ({ code, error, state }): Promise<Phase> => {
  try {
    if (error) throw new Error(fillText('Google declined access: {error}', { error }));
    if (!code) throw new Error('No authorization code received from Google.');
    const returnPath = (await consumeGoogleConnectReturnPath()) || SETTINGS;
    const result = await exchangeCode(code, getRedirectUri(), state);
    if (isTovaniConnectionResult(result)) return { name: 'success', returnPath };
    await storeTokens(result);
    await fetchAndStoreEmail(result.accessToken);
    const calendar = isForCalendar(returnPath) ? await clinicCalendar.connected() : undefined;
    return { name: 'success', returnPath, calendar };
  } catch (failure) {
    return { name: 'error', reason: (failure instanceof Error && failure.message) || 'Unknown error' };
  }
});

/** The page that Google sends the browser back to. It opens without a session. */
export function GDriveCallbackScreen(answer: GoogleAnswer) {
  const origin = useOutcome(readOrigin, answer);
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
          {...(isForCalendar(origin)
            ? { title: 'Connecting Google Calendar…', subtitle: 'Your appointments are being sent.' }
            : {
                title: 'Connecting Google Drive…',
                subtitle: 'Please wait while we finish setting up backup access.',
              })}
        >
          <LoadingSpinner />
        </KitEmptyState>
      ) : phase.name === 'success' ? (
        <KitEmptyState
          title={phase.calendar ? 'Google Calendar connected' : 'Google Drive Connected'}
          subtitle={
            phase.calendar ??
            (phase.returnPath.startsWith('/tovani')
              ? 'Google Drive is authorized. Returning to the firm workspace to finish linking its shared folder…'
              : 'Your business data can now be backed up to Google Drive. Returning to Settings…')
          }
        />
      ) : (
        <KitEmptyState
          title="Connection Failed"
          subtitle={phase.reason}
          action={{
            label: '← Back to Settings',
            onPress: () => router.replace((origin || SETTINGS) as '/'),
          }}
        />
      )}
    </GoogleAnswerPage>
  );
}
