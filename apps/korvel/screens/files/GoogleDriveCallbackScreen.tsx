import { router, useLocalSearchParams } from 'expo-router';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { plenboGoogleDriveAuth } from '@/apps/korvel/services/quotations/drive/plenboGoogleDriveAuth';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';
import { fillText } from '@/platform/values/filledText';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { spacing } from '@/ui/tokens';

const DOCUMENTS = '/korvel/reports?tab=documents';

interface Outcome {
  message: string;
  returnPath: string;
}

/** A code counts once, and React may run an effect twice. */
const finished = new Map<string, Promise<Outcome>>();

async function finish(code = '', state = '', error = ''): Promise<Outcome> {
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
}

/** Where Google sends the browser back to that connects a drive for the papers. It opens without a session. */
export function GoogleDriveCallbackScreen() {
  const answer = useLocalSearchParams();
  const [code, state, error] = [answer.code, answer.state, answer.error].map(firstValue);
  const [outcome, setOutcome] = useState<Outcome>();
  useEffect(() => {
    const finishing = finished.get(code ?? '') ?? finish(code, state, error);
    if (code) finished.set(code, finishing);
    let isLeft = false;
    finishing.then((next) => {
      if (!isLeft) setOutcome(next);
    });
    return () => {
      isLeft = true;
    };
  }, [code, state, error]);
  return (
    <TextDefaultsContext value={businessTextDefaults}>
      <View style={styles.page}>
        <View style={styles.card}>
          <KitSectionCard>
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
          </KitSectionCard>
        </View>
      </View>
    </TextDefaultsContext>
  );
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: spacing.xl,
    backgroundColor: businessBackground,
  },
  card: { width: '100%', maxWidth: 400 },
});
