import BellRing from 'lucide-react-native/icons/bell-ring';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { Image, ScrollView, StyleSheet, View } from 'react-native';
import { useLanRelay } from '@/apps/korvel/components/devices/useLanRelay';
import { getHeaderLook } from '@/apps/korvel/components/shell/frame/headerAccent';
import { ModuleHeaderAccent } from '@/apps/korvel/components/shell/frame/ModuleHeaderAccent';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useContactLost } from '@/apps/korvel/components/sync/useContactLost';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useMinute } from '@/apps/korvel/components/sync/useMinute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { lanRelayService } from '@/apps/korvel/services/devices/lanRelayService';
import { type BoardEntry, getGuestsBoard } from '@/apps/korvel/services/preparation/guestsBoard';
import { keepScreenOn } from '@/platform/device/wakeLock';
import { fillText } from '@/platform/values/filledText';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight, radii } from '@/ui/tokens';
import { BoardCard } from './BoardCard';

const SIDE_BY_SIDE = 1000;

/** Shows the queue to guests, on a television: nobody touches it, so nothing of it scrolls there. */
export function CustomerQueueDisplayScreen() {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const { value: board } = useLoaded({
    of: branch,
    domains: ['operations'],
    load: () => getGuestsBoard(branch),
  });
  const [room, setRoom] = useState({ width: 0, height: 0 });
  useLanRelay(branch, 'Customer queue display');
  useEffect(keepScreenOn, []);
  const isWide = room.width >= SIDE_BY_SIDE;
  /** Everything grows with the screen, which hangs the farther away the larger it is. */
  const scale = isWide ? Math.min(room.width / 1920, room.height / 1080) : 0.62;
  const { ready = [], others = [] } = board ?? {};
  const otherColumns = others.length <= 5 ? 1 : ready.length > 0 ? 2 : 3;
  const sections = (
    <>
      {ready.length > 0 ? (
        <View style={[styles.section, isWide && styles.wideReady]}>
          <View style={styles.headingRow}>
            <BellRing size={44 * scale} color="#047857" />
            <Heading text="READY FOR PICKUP" color="#047857" scale={scale} />
          </View>
          <Grid
            entries={ready}
            columns={isWide && ready.length > 3 ? 2 : 1}
            scale={scale}
            isWide={isWide}
            isReady
          />
        </View>
      ) : null}
      <View style={[styles.section, isWide && styles.wideOthers]}>
        <View style={styles.headingRow}>
          <Heading text="ORDER STATUS" color="#4A3214" scale={scale} />
        </View>
        {board && others.length === 0 ? (
          <AppText style={[styles.none, { fontSize: 34 * scale, lineHeight: 44 * scale }]}>
            No active orders right now.
          </AppText>
        ) : null}
        <Grid entries={others} columns={isWide ? otherColumns : 1} scale={scale} isWide={isWide} />
      </View>
    </>
  );
  return (
    <KorvelShell
      title="Customer Queue"
      subtitle="Live order status for guests."
      fillHeight
      hideFillBack
      preferCompactSidebar
    >
      <View
        style={styles.screen}
        onLayout={({ nativeEvent: { layout } }) => setRoom({ width: layout.width, height: layout.height })}
      >
        {room.width === 0 ? null : (
          <>
            <Banner scale={scale} isWide={isWide} />
            {isWide ? (
              <View style={[atoms.sides, { gap: 36 * scale, padding: 44 * scale, paddingTop: 28 * scale }]}>
                {sections}
              </View>
            ) : (
              <ScrollView contentContainerStyle={styles.narrow}>{sections}</ScrollView>
            )}
          </>
        )}
      </View>
    </KorvelShell>
  );
}

const hearsOthers = () => lanRelayService.getState().peers > 0;

function Banner({ scale, isWide }: { scale: number; isWide: boolean }) {
  const { vertical } = useBusinessWorkspace();
  const { accent, pattern } = getHeaderLook(vertical, '/korvel/customer-queue');
  const now = useMinute();
  const cutSince = useContactLost();
  // Without the internet the other devices tell it all the same.
  const isTold = useSyncExternalStore(lanRelayService.subscribe, hearsOthers, hearsOthers);
  const lostSince = isTold ? undefined : cutSince;
  const text = (size: number) => ({ fontSize: size * scale, lineHeight: size * scale * 1.25 });
  return (
    <View
      style={[
        styles.banner,
        { gap: 32 * scale, padding: 28 * scale, paddingHorizontal: (isWide ? 48 : 26) * scale },
      ]}
    >
      {accent ? (
        <ModuleHeaderAccent
          from={accent.gradientFrom}
          to={accent.gradientTo}
          pattern={pattern}
          veil={accent.dark}
        />
      ) : null}
      <Image
        source={vertical.logo}
        style={{
          width: (isWide ? 92 : 64) * scale,
          height: (isWide ? 92 : 64) * scale,
          borderRadius: 20 * scale,
        }}
      />
      <View style={styles.grow}>
        <AppText style={[styles.kicker, text(isWide ? 22 : 18)]}>PLEASE WATCH THIS SCREEN</AppText>
        <AppText role="heading" style={[styles.title, text(isWide ? 52 : 35)]}>
          Your order status
        </AppText>
      </View>
      <View style={[styles.state, isWide && styles.stateWide]}>
        {isWide ? (
          <AppText style={[styles.said, text(27)]}>We will call your order number when it is ready.</AppText>
        ) : null}
        {lostSince ? (
          <AppText role="status" style={[styles.old, text(25)]}>
            {fillText('Not updated since {time}', { time: nearTimeText(lostSince) })}
          </AppText>
        ) : (
          <View style={styles.live}>
            <AppText translate={false} style={[styles.dot, text(25)]}>
              ●
            </AppText>
            <AppText style={[styles.said, text(25)]}>
              {fillText('Live · {time}', { time: nearTimeText(new Date(now).toISOString()) })}
            </AppText>
          </View>
        )}
      </View>
    </View>
  );
}

const Heading = ({ text, color, scale }: { text: string; color: string; scale: number }) => (
  <AppText role="heading" style={[styles.heading, { color, fontSize: 34 * scale, lineHeight: 44 * scale }]}>
    {text}
  </AppText>
);

/** The last row's cards are as wide as all others. */
const EMPTY = ['beside it', 'at the end'];

interface GridProps {
  entries: readonly BoardEntry[];
  columns: number;
  scale: number;
  isWide: boolean;
  isReady?: boolean;
}

/** Lays out the cards: with fewer of them, each is larger. */
function Grid({ entries, columns, scale, isWide, isReady = false }: GridProps) {
  const rows = Array.from({ length: Math.ceil(entries.length / columns) }, (_, row) =>
    entries.slice(row * columns, (row + 1) * columns),
  );
  const gap = (isReady ? 20 : 16) * scale;
  return (
    <View style={[{ gap }, isWide && styles.grow]}>
      {rows.map((row) => (
        <View
          key={row[0]?.id}
          style={[styles.row, { gap }, isWide && { flex: 1, maxHeight: (isReady ? 400 : 220) * scale }]}
        >
          {row.map((entry) => (
            <BoardCard
              key={entry.id}
              entry={entry}
              scale={columns === 1 && isWide ? scale * (isReady ? 1.8 : 1.35) : scale}
              isLarge={isReady}
              isNewest={isReady && entry === entries[0]}
            />
          ))}
          {EMPTY.slice(0, columns - row.length).map((place) => (
            <View key={place} style={styles.grow} />
          ))}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, minHeight: 0, backgroundColor: '#FCF8F1' },
  banner: { flexDirection: 'row', alignItems: 'center', overflow: 'hidden' },
  grow: { flex: 1, minWidth: 0, minHeight: 0 },
  kicker: { color: colors.textOnBrand, letterSpacing: 1.5, fontWeight: fontWeight.semibold },
  title: { color: colors.textOnBrand, fontWeight: fontWeight.bold },
  state: { alignItems: 'flex-end', flexShrink: 1 },
  stateWide: { gap: 6 },
  said: { color: colors.textOnBrand, fontWeight: fontWeight.semibold, textAlign: 'right' },
  live: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { color: '#4ADE80' },
  old: {
    paddingHorizontal: 14,
    paddingVertical: 4,
    borderRadius: radii.lg,
    overflow: 'hidden',
    fontWeight: fontWeight.bold,
    color: '#6B3A00',
    backgroundColor: '#FDECC8',
  },
  narrow: { gap: 24, padding: 16 },
  section: { gap: 14 },
  wideReady: { flex: 1.54, minWidth: 0, minHeight: 0 },
  wideOthers: { flex: 1, minWidth: 0, minHeight: 0 },
  headingRow: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  heading: { fontWeight: fontWeight.bold },
  none: { color: '#4A3214' },
  row: { flexDirection: 'row' },
});
