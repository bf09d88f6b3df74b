import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type DoubtfulDay, doubtfulDays, sayDay } from '@/apps/korvel/services/sales/doubtfulDates';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { longDayText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { cardSurface } from '@/ui/cardSurface';
import { DateInput } from '@/ui/forms/DateInput';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

function Day({ branch, sold }: { branch: BranchScope; sold: DoubtfulDay }) {
  const say = useVisibleText();
  const { action, act } = useAction<'save'>();
  const [day, setDay] = useState(() => philippineBusinessDate());
  const save = () =>
    act('save', async () => {
      try {
        await sayDay(branch, sold, day);
      } catch (error) {
        await notify(
          'Nothing was changed',
          error instanceof UserActionError ? error.message : 'Please try again.',
        );
      }
    });
  const details = [sold.device, sold.count > 1 && fillText('{count} sales', { count: sold.count })];
  return (
    <View style={styles.line}>
      <View style={styles.texts}>
        <View style={styles.head}>
          <AppText style={styles.name}>On which day was this sold?</AppText>
          <AppText translate={false} style={styles.amount}>
            {formatPeso(sold.total)}
          </AppText>
        </View>
        <AppText>
          {fillText('The clock of the device was wrong: it says {day}.', { day: longDayText(sold.day) })}
        </AppText>
        <AppText translate={false} muted variant="caption">
          {details.flatMap((text) => (text ? say(text) : [])).join(' · ')}
        </AppText>
      </View>
      <View style={styles.answer}>
        <DateInput compact value={day} onChange={setDay} allowClear={false} />
        <KitButton compact label="Save" busy={action !== null} onPress={save} />
      </View>
    </View>
  );
}

/** Lists what was sold while the clock of a device was wrong, by device and day. Mostly there is none. */
export function DoubtfulDays({ branch }: { branch: BranchScope }) {
  const { value = [] } = useLoaded({
    of: branch,
    domains: ['transactions'],
    load: () => doubtfulDays(branch),
  });
  return value.map((sold) => <Day key={sold.id} branch={branch} sold={sold} />);
}

const styles = StyleSheet.create({
  line: {
    ...cardSurface,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'flex-end',
    columnGap: spacing.xl,
    rowGap: spacing.sm,
    padding: spacing.lg,
    borderRadius: radii.lg,
  },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 280, gap: 2 },
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: spacing.md },
  name: { flexShrink: 1, fontWeight: fontWeight.semibold },
  amount: { fontWeight: fontWeight.bold, color: colors.text, fontVariant: ['tabular-nums'] },
  answer: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    flexGrow: 1,
    flexBasis: 200,
    maxWidth: 420,
  },
});
