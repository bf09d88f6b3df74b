import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { BannerStrip } from '@/apps/korvel/components/shell/BannerStrip';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { scheduleNonUrgentWork } from '@/apps/korvel/services/shell/scheduleNonUrgentWork';
import { peekDeviceOnline } from '@/apps/korvel/services/sync/connectivity';
import { isSupabaseConfigured } from '@/platform/cloudProject';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';

const LOOK_EVERY_MS = 10_000;

async function logInAgain() {
  const { loadVerifiedKorvelSession } = await import('@/apps/korvel/services/session/verifiedSession');
  const session = await loadVerifiedKorvelSession().catch(() => null);
  const email = session?.email ? `&email=${encodeURIComponent(session.email)}` : '';
  pushRoute(`/korvel/login?skipRestore=1${email}`);
}

async function needsSignIn(): Promise<boolean> {
  if (peekDeviceOnline() === false) return false;
  const { isCloudSignInMissing } = await import('@/apps/korvel/services/session/signInMissing');
  return isCloudSignInMissing();
}

/** Every screen draws its own banner; the next one begins with what the last one knew. */
let wasNeeded = false;

/** Work goes on without the cloud's sign-in, and so nobody would notice that it no longer leaves the device. */
export function SignInAgainBanner() {
  const [isNeeded, setIsNeeded] = useState(wasNeeded);

  useEffect(() => {
    if (!isSupabaseConfigured) return;
    let left = false;
    const look = async () => {
      wasNeeded = await needsSignIn().catch(() => wasNeeded);
      if (!left) setIsNeeded(wasNeeded);
    };
    const cancelFirst = scheduleNonUrgentWork(() => void look());
    const timer = setInterval(look, LOOK_EVERY_MS);
    return () => {
      left = true;
      cancelFirst();
      clearInterval(timer);
    };
  }, []);

  if (!isNeeded) return null;
  return (
    <BannerStrip
      title="Log in once more"
      detail="Your work is safe on this device. It goes to your other devices after you log in."
      style={styles.strip}
    >
      <KitButton compact label="Log in" onPress={() => void logInAgain()} />
    </BannerStrip>
  );
}

const styles = StyleSheet.create({
  strip: { backgroundColor: colors.offlinePillBg, borderBottomColor: colors.offlinePillBorder },
});
