import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { scheduleNonUrgentWork } from '@/apps/korvel/services/shell/scheduleNonUrgentWork';
import { peekDeviceOnline } from '@/apps/korvel/services/sync/connectivity';
import { isSupabaseConfigured } from '@/platform/cloudProject';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';

const LOOK_EVERY_MS = 10_000;

async function needsSignIn(): Promise<boolean> {
  if (peekDeviceOnline() === false) return false;
  const { isCloudSignInMissing } = await import('@/apps/korvel/services/session/signInMissing');
  return isCloudSignInMissing();
}

/** Every screen draws its own banner; the next one begins with what the last one knew. */
let wasNeeded = false;

/** Work goes on without the cloud's sign-in, and so nobody would notice that it no longer leaves the device. */
export function SignInAgainBanner() {
  const router = useRouter();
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
    <View role="status" style={styles.strip}>
      <View style={styles.words}>
        <AppText style={styles.title}>Log in once more</AppText>
        <AppText muted style={styles.detail}>
          Your work is safe on this device. It goes to your other devices after you log in.
        </AppText>
      </View>
      <KitButton compact label="Log in" onPress={() => router.push('/korvel/login?skipRestore=1')} />
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.sm,
    backgroundColor: colors.offlinePillBg,
    borderBottomWidth: 1,
    borderBottomColor: colors.offlinePillBorder,
  },
  words: { flex: 1, minWidth: 0 },
  title: { fontSize: fontSize.bodyLarge, fontWeight: fontWeight.bold },
  detail: { fontSize: 12, lineHeight: 16 },
});
