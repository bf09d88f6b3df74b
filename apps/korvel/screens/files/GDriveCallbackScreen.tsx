import { router } from 'expo-router';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { clinicCalendar } from '@/apps/korvel/services/clinic/calendar';
import { fetchAndStoreEmail } from '@/apps/korvel/services/printing/google/googleAccount';
import {
  consumeGoogleConnectReturnPath,
  exchangeCode,
  getRedirectUri,
  isTovaniConnectionResult,
} from '@/apps/korvel/services/printing/google/googleAuthorization';
import { storeTokens } from '@/apps/korvel/services/printing/google/googleTokens';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { fillText } from '@/platform/values/filledText';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { spacing } from '@/ui/tokens';

const SETTINGS = '/korvel/settings';
const TIME_TO_READ_MS = 900;

interface GoogleAnswer {
  code?: string;
  error?: string;
  state?: string;
}

type Phase =
  | { name: 'exchanging' }
  | { name: 'success'; returnPath: string }
  | { name: 'error'; returnPath: string; reason: string };

/** A code counts once, and React may run an effect twice. */
const finished = new Map<string, Promise<Phase>>();

async function finish({ code, error, state }: GoogleAnswer): Promise<Phase> {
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
}

/** Where Google sends the browser back to. It opens without a session. */
export function GDriveCallbackScreen(answer: GoogleAnswer) {
  const [phase, setPhase] = useState<Phase>({ name: 'exchanging' });
  const { code, error, state } = answer;

  useEffect(() => {
    const finishing = finished.get(code ?? '') ?? finish({ code, error, state });
    if (code) finished.set(code, finishing);
    let isLeft = false;
    finishing.then((next) => {
      if (!isLeft) setPhase(next);
    });
    return () => {
      isLeft = true;
    };
  }, [code, error, state]);

  const done = phase.name === 'success' ? phase.returnPath : undefined;
  useEffect(() => {
    if (!done) return;
    const timer = setTimeout(() => router.replace(done as '/'), TIME_TO_READ_MS);
    return () => clearTimeout(timer);
  }, [done]);

  return (
    <TextDefaultsContext value={businessTextDefaults}>
      <View style={styles.page}>
        <View style={styles.card}>
          <KitSectionCard>
            {phase.name === 'exchanging' ? (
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
