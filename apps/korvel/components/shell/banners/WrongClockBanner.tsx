import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { scheduleNonUrgentWork } from '@/apps/korvel/services/shell/scheduleNonUrgentWork';
import { appState } from '@/platform/app/appState';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { fillText } from '@/platform/values/filledText';
import { wholeTimeText } from '@/platform/values/timeTexts';
import { colors } from '@/ui/tokens';
import { BannerStrip } from './BannerStrip';

const LOOK_EVERY_MS = 60_000;

async function findTime(): Promise<string | undefined> {
  const { timeMissedByClock } = await import('@/apps/korvel/services/attendance/trustedClock');
  const time = await timeMissedByClock();
  return time === undefined ? undefined : wholeTimeText(time);
}

/** Every screen draws its own banner; the next one begins with what the last one knew. */
let known: string | undefined;

/** Sales bear the time of the device: with a wrong one they are missing today, and nobody knows why. */
export function WrongClockBanner() {
  const [time, setTime] = useState(known);

  useEffect(() => {
    if (!isSupabaseConfigured) return;
    let left = false;
    const look = async () => {
      known = await findTime().catch(() => known);
      if (!left) setTime(known);
    };
    const cancelFirst = scheduleNonUrgentWork(() => void look());
    const timer = setInterval(look, LOOK_EVERY_MS);
    // Back from the device's settings.
    const stopHearing = appState.subscribe((phase) => phase === 'active' && void look());
    return () => {
      left = true;
      cancelFirst();
      clearInterval(timer);
      stopHearing();
    };
  }, []);

  if (!time) return null;
  return (
    <BannerStrip
      title="The clock of this device is wrong"
      detail={fillText(
        'It is {time} in the Philippines. Correct the date, time and time zone: sales are saved on the wrong day.',
        { time },
      )}
      style={styles.strip}
    />
  );
}

const styles = StyleSheet.create({
  strip: { backgroundColor: colors.offlinePillBg, borderBottomColor: colors.offlinePillBorder },
});
