import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { onConnectivityChange } from '@/apps/korvel/services/cloud/connectivity';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/** Home is a visitor's first screen: it comes without the code of accounts. */
const accounts = () => import('@/apps/korvel/services/session/setup/pendingLocalAccount');

/** A business that was set up without a network: its owner's account reaches the cloud as soon as there is one. */
export function OfflineSetupPendingBanner({ knownEmail }: { knownEmail: string | undefined }) {
  const { value: email, again } = useLoaded({
    of: 'account',
    // There from the start: what comes later pushes Home away under a finger.
    known: () => knownEmail,
    load: async () => (await (await accounts()).loadPendingLocalAccount())?.email ?? null,
  });
  const [message, setMessage] = useState<string>();
  const [isUnverified, setUnverified] = useState(false);
  const { action, act } = useAction<'sync' | 'resend'>(() => undefined);

  const sync = () =>
    act('sync', async () => {
      setMessage(undefined);
      const result = await (await accounts()).syncPendingLocalAccount();
      if (result.status === 'email_verification_pending') {
        setUnverified(true);
        setMessage('Email verification is required. If no message arrived, tap Resend verification email.');
      } else if (result.status === 'error') setMessage(result.message);
      else if (result.status !== 'offline') again();
    });
  const resend = (to: string) =>
    act('resend', async () => {
      const { resendSignupVerification } = await import(
        '@/apps/korvel/services/session/cloudSignIn/cloudAuthService'
      );
      try {
        await resendSignupVerification(to);
        setMessage(
          fillText(
            'A fresh verification email was requested for {email}. Check Inbox and Spam, then return and tap Sync now.',
            { email: to },
          ),
        );
      } catch (error) {
        setMessage((error instanceof Error && error.message) || 'Verification email could not be resent.');
      }
    });

  const syncWhenOnline = useEffectEvent((online: boolean) => {
    if (online) void sync();
  });
  // The listener hears the present state at once.
  useEffect(() => (email ? onConnectivityChange((online) => syncWhenOnline(online)) : undefined), [email]);

  if (!email) return null;
  return (
    <View role="status" style={styles.banner}>
      <View style={styles.words}>
        <AppText style={atoms.bold}>Offline setup pending sync</AppText>
        <AppText variant="caption">
          {message ??
            fillText(
              "Your business was set up offline for {email}. It will sync to the cloud automatically when you're online.",
              { email },
            )}
        </AppText>
      </View>
      {isUnverified ? (
        <KitButton
          compact
          tone="secondary"
          label="Resend verification email"
          disabled={action !== null}
          onPress={() => resend(email)}
        />
      ) : null}
      <KitButton
        compact
        label={action ? 'Syncing...' : 'Sync now'}
        disabled={action !== null}
        onPress={sync}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.lg,
    backgroundColor: colors.warningSoft,
  },
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 220, gap: 2 },
});
