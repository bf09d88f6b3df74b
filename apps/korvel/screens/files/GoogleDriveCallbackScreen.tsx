import { router, useLocalSearchParams } from 'expo-router';
import { plenboGoogleDriveAuth } from '@/apps/korvel/services/quotations/drive/plenboGoogleDriveAuth';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';
import { fillText } from '@/platform/values/filledText';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { GoogleAnswerPage, oncePerCode, useOutcome } from './GoogleAnswerPage';

const DOCUMENTS = '/korvel/reports?tab=documents';

interface Outcome {
  message: string;
  returnPath: string;
}

const finish = oncePerCode(async ({ code, state, error }): Promise<Outcome> => {
  if (error || !code || !state) {
    const message = error
      ? fillText('Google authorization failed: {error}', { error })
      : 'Google did not return a valid authorization response.';
    return { message, returnPath: DOCUMENTS };
  }
  try {
    await plenboGoogleDriveAuth.finishWeb(code, state);
    return {
      message: 'Google Drive connected. Queued Plenbo PDFs can now sync.',
      returnPath: await plenboGoogleDriveAuth.returnPath(),
    };
  } catch (failure) {
    const message = (failure instanceof Error && failure.message) || 'Google Drive connection failed.';
    return { message, returnPath: DOCUMENTS };
  }
});

/**
 * The page that Google sends a browser back to that connects a drive for the papers. It opens without a
 * session.
 */
export function GoogleDriveCallbackScreen() {
  const answer = useLocalSearchParams();
  const [code, state, error] = [answer.code, answer.state, answer.error].map(firstValue);
  const outcome = useOutcome(finish, { code, state, error });
  return (
    <GoogleAnswerPage>
      <KitEmptyState
        title="Plenbo Documents"
        subtitle={outcome?.message ?? 'Finishing secure Google Drive connection…'}
        action={
          outcome && {
            label: 'Return to Documents',
            onPress: () => router.replace(outcome.returnPath as '/'),
          }
        }
      >
        {outcome ? null : <LoadingSpinner />}
      </KitEmptyState>
    </GoogleAnswerPage>
  );
}
