import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { ClockStanding } from '@/apps/korvel/services/attendance/trustedClock';
import { scheduleNonUrgentWork } from '@/apps/korvel/services/shell/scheduleNonUrgentWork';
import { appState } from '@/platform/app/appState';
import { fillText } from '@/platform/values/filledText';
import { longDayText, wholeTimeText } from '@/platform/values/timeTexts';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';
import { BannerStrip } from './BannerStrip';

const LOOK_EVERY_MS = 60_000;

const service = () => import('@/apps/korvel/services/sales/doubtfulDates');

/** Every screen draws its own banner; the next one begins with what the last one knew. */
let known: ClockStanding = { is: 'right' };
/** Somebody has said that it is another day. */
let isDenied = false;

/** Sales bear the time of the device: with a wrong one they are missing today, and nobody knows why. */
export function WrongClockBanner() {
  const [standing, setStanding] = useState(known);
  const [isWrong, setIsWrong] = useState(isDenied);

  useEffect(() => {
    let left = false;
    const look = async () => {
      known = await service()
        .then(({ lookAtClock }) => lookAtClock())
        .catch(() => known);
      if (known.is === 'right') isDenied = false;
      if (left) return;
      setStanding(known);
      setIsWrong(isDenied);
    };
    const cancelFirst = scheduleNonUrgentWork(() => void look());
    const timer = setInterval(look, LOOK_EVERY_MS);
    // Back from the device's settings, where the date may be another one now.
    const stopHearing = appState.subscribe((phase) => {
      if (phase !== 'active') return;
      isDenied = false;
      void look();
    });
    return () => {
      left = true;
      cancelFirst();
      clearInterval(timer);
      stopHearing();
    };
  }, []);

  if (standing.is === 'right') return null;
  if (standing.is === 'wrong') {
    const time = wholeTimeText(standing.time);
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
  if (isWrong) {
    return (
      <BannerStrip
        title="The clock of this device is wrong"
        detail="Correct the date in the settings of this device. What is sold until then waits for the owner to say its day."
        style={styles.strip}
      />
    );
  }
  const answer = async (isRight: boolean) => {
    isDenied = !isRight;
    setIsWrong(isDenied);
    if (!isRight) return;
    await (await service()).confirmClock();
    known = { is: 'right' };
    setStanding(known);
  };
  return (
    <BannerStrip
      title={fillText('Is today {day}?', { day: longDayText(Date.now()) })}
      detail="This device last knew another date, and nobody can be asked without the internet."
      style={styles.strip}
    >
      <View style={atoms.row}>
        <KitButton compact tone="secondary" label="No" onPress={() => answer(false)} />
        <KitButton compact label="Yes" onPress={() => answer(true)} />
      </View>
    </BannerStrip>
  );
}

const styles = StyleSheet.create({
  strip: { backgroundColor: colors.offlinePillBg, borderBottomColor: colors.offlinePillBorder },
});
