import AlarmClock from 'lucide-react-native/icons/alarm-clock';
import History from 'lucide-react-native/icons/history';
import VolumeX from 'lucide-react-native/icons/volume-x';
import { type ReactNode, useEffect, useRef, useSyncExternalStore } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { stationLabel } from '@/apps/korvel/services/kitchen/menu/dish';
import { kitchenOrderToneService, toneSettings } from '@/apps/korvel/services/preparation/kitchenOrderTone';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface QueueStripProps {
  waiting: number;
  late: number;
  completed: number;
  stations: readonly string[];
  /** The one whose orders are shown; undefined for all. */
  station?: string;
  onStation: (station?: string) => void;
  onCompleted: () => void;
}

/** Above the wall: how much there is to do, and whose part of it is shown. */
export function QueueStrip(props: QueueStripProps) {
  const { waiting, late, completed, station, onStation, onCompleted } = props;
  const stations = [...new Set([...props.stations, ...(station ? [station] : [])])];
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      style={styles.strip}
      contentContainerStyle={styles.row}
    >
      <Pill text={fillText(waiting === 1 ? '{count} order' : '{count} orders', { count: waiting })} />
      {late > 0 ? (
        <Pill
          tone="late"
          icon={<AlarmClock size={20} color={colors.danger} />}
          text={fillText('{count} late', { count: late })}
        />
      ) : null}
      <Silence />
      {stations.length > 1 || station
        ? [undefined, ...stations].map((name) => (
            <Pill
              key={name ?? ''}
              text={name ? stationLabel(name) : 'All stations'}
              isChosen={name === station}
              onPress={() => onStation(name)}
            />
          ))
        : null}
      <Pill
        icon={<History size={20} color={colors.text} />}
        text={fillText('Completed {count}', { count: completed })}
        onPress={onCompleted}
      />
    </ScrollView>
  );
}

/** A browser makes no sound before it was touched, wherever: whoever opens the wall is told so, and then hears it. */
function Silence() {
  const { subscribe, isSilenced } = kitchenOrderToneService;
  const isSilent = useSyncExternalStore(subscribe, isSilenced, isSilenced);
  const tone = useSyncExternalStore(toneSettings.subscribe, toneSettings.peek, toneSettings.peek);
  useEffect(() => {
    kitchenOrderToneService.load().catch(() => undefined);
  }, []);
  const wasSilent = useRef(isSilent);
  useEffect(() => {
    if (wasSilent.current && !isSilent) void kitchenOrderToneService.play();
    wasSilent.current = isSilent;
  }, [isSilent]);
  return isSilent && tone?.enabled !== false ? (
    <Pill
      tone="warning"
      icon={<VolumeX size={20} color={colors.warning} />}
      text="Touch here for the sound"
    />
  ) : null;
}

interface PillProps {
  text: string;
  icon?: ReactNode;
  tone?: 'late' | 'warning';
  isChosen?: boolean;
  onPress?: () => void;
}

function Pill({ text, icon, tone, isChosen, onPress }: PillProps) {
  const look = [styles.pill, tone && styles[tone], isChosen && styles.chosen];
  const inside = (
    <>
      {icon}
      <AppText style={[styles.text, tone && inks[tone]]}>{text}</AppText>
    </>
  );
  if (!onPress) return <View style={[look, styles.fact]}>{inside}</View>;
  return (
    <Tappable onPress={onPress} {...(isChosen === undefined ? null : markChosen(isChosen))} style={look}>
      {inside}
    </Tappable>
  );
}

const inks = StyleSheet.create({ late: { color: colors.danger }, warning: { color: '#8A4800' } });

const styles = StyleSheet.create({
  strip: { flexGrow: 0 },
  row: { alignItems: 'center', gap: spacing.sm, paddingHorizontal: spacing.md, paddingTop: spacing.sm },
  pill: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: spacing.lg,
    borderRadius: radii.pill,
    borderWidth: 2,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  fact: { borderColor: 'transparent' },
  late: { borderColor: 'transparent', backgroundColor: colors.dangerSoft },
  warning: { borderColor: '#F5C98B', backgroundColor: colors.warningSoft },
  chosen: { borderColor: colors.brandDark, backgroundColor: colors.accentSoft },
  text: { fontSize: 17, lineHeight: 22, fontWeight: fontWeight.bold },
});
