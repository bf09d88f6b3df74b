import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { BannerStrip } from '@/apps/korvel/components/shell/banners/BannerStrip';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import type { MissingSignIn } from '@/apps/korvel/services/session/cloudSignIn/signInMissing';
import { scheduleNonUrgentWork } from '@/apps/korvel/services/shell/scheduleNonUrgentWork';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';

const LOOK_EVERY_MS = 10_000;

async function logInAgain() {
  const { loadVerifiedKorvelSession } = await import('@/apps/korvel/offline/session/verifiedSession');
  const session = await loadVerifiedKorvelSession().catch(() => null);
  const email = session?.email ? `&email=${encodeURIComponent(session.email)}` : '';
  pushRoute(`/korvel/login?skipRestore=1${email}`);
}

const texts: Readonly<Record<MissingSignIn, { title: string; detail: string }>> = {
  own: {
    title: 'Log in once more',
    detail: 'Your work is safe on this device. It goes to your other devices after you log in.',
  },
  till: {
    title: 'Sales stay on this device for now',
    detail: 'Ask the owner to log in here once. Then they go to the other devices by themselves.',
  },
  disconnected: {
    title: 'The owner has disconnected this device',
    detail: 'Its sales are kept here, and are sent after the owner logs in on it.',
  },
  pin: {
    title: 'Enter your PIN once more',
    detail:
      'What you sell is sent. Whatever else you change goes out after your PIN, and what others change comes in.',
  },
  paused: {
    title: 'The owner has yet to say that this device stays',
    detail: 'What you sell is sent. What others change comes here after the owner logs in on it.',
  },
  closed: {
    title: 'The owner has closed this branch',
    detail: 'Finish with this customer. Then you are logged out here.',
  },
};

async function findMissing(): Promise<MissingSignIn | undefined> {
  if (peekDeviceOnline() === false) return undefined;
  const { findMissingSignIn } = await import('@/apps/korvel/services/session/cloudSignIn/signInMissing');
  return findMissingSignIn();
}

/** Every screen draws its own banner; the next one begins with what the last one knew. */
let known: MissingSignIn | undefined;

/** Work goes on without the cloud's sign-in, and so nobody would notice that it no longer leaves the device. */
export function SignInAgainBanner() {
  const [missing, setMissing] = useState(known);

  useEffect(() => {
    if (!isSupabaseConfigured) return;
    let left = false;
    const look = async () => {
      known = await findMissing().catch(() => known);
      if (!left) setMissing(known);
    };
    const cancelFirst = scheduleNonUrgentWork(() => void look());
    const timer = setInterval(look, LOOK_EVERY_MS);
    return () => {
      left = true;
      cancelFirst();
      clearInterval(timer);
    };
  }, []);

  if (!missing) return null;
  return (
    <BannerStrip {...texts[missing]} style={styles.strip}>
      {missing === 'closed' ? null : <KitButton compact label="Log in" onPress={() => void logInAgain()} />}
    </BannerStrip>
  );
}

const styles = StyleSheet.create({
  strip: { backgroundColor: colors.offlinePillBg, borderBottomColor: colors.offlinePillBorder },
});
