import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { type ReactNode, useRef, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { minutesSince } from '@/apps/korvel/services/preparation/kitchenCards';
import type { KitchenQueue } from '@/apps/korvel/services/preparation/kitchenQueueService';
import { wallColumns } from '@/apps/korvel/services/preparation/wallColumns';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { type QueueActs, QueueCard, wasDone } from './QueueCard';
import { SlideIn } from './SlideIn';
import { useWall, type WallCard } from './useWall';

const GAP = spacing.md;
const WIDEST = 400;

/** As good as it gets before a card was drawn once. */
const guessedHeight = ({ card, before }: WallCard) =>
  220 +
  card.dishes.reduce((sum, { id, note, options }) => {
    if (wasDone(before, id)) return sum + 45;
    return sum + 57 + (note ? 25 : 0) + (options.length > 0 ? 25 : 0);
  }, 0);

interface WallProps {
  queue: Pick<KitchenQueue, 'cards' | 'sla'>;
  now: number;
  busy: ReadonlySet<string>;
  acts: QueueActs;
  /** Above the cards, beside the way to those that don't fit: over them, it lay on a cook's button. */
  strip: ReactNode;
  /** In place of cards. */
  children?: ReactNode;
}

/** The longest waiting at the top left, then down, then right. On a phone, one below the other. */
export function Wall({ queue, now, busy, acts, strip, children }: WallProps) {
  const { width: windowWidth } = useWindowDimensions();
  const [room, setRoom] = useState({ width: 0, height: 0 });
  const { wall, isTouched, touch } = useWall(queue.cards, busy.size > 0);
  const measured = useRef(new Map<string, number>());
  const [heights, setHeights] = useState<ReadonlyMap<string, number>>(measured.current);
  const scroller = useRef<ScrollView>(null);
  const [left, setLeft] = useState(0);

  const inner = room.width - 2 * GAP;
  const isNarrow = windowWidth < 700;
  const count = isNarrow ? 1 : Math.max(2, Math.round(inner / WIDEST));
  const width = (inner - GAP * (count - 1)) / count;

  function measure(id: string, height: number) {
    if (Math.abs((measured.current.get(id) ?? 0) - height) < 1) return;
    measured.current = new Map(measured.current).set(id, height);
    if (!isTouched) setHeights(measured.current);
  }
  // What has grown or shrunk under a hand finds its place when the hand is gone.
  if (!isTouched && heights !== measured.current) setHeights(measured.current);

  const columns = isNarrow
    ? [wall]
    : wallColumns(
        wall,
        (each) => (heights.get(each.card.id) ?? guessedHeight(each)) + GAP,
        room.height - GAP,
      );
  const hidden = columns.slice(Math.round(left / (width + GAP)) + count).flat().length;

  const drawn = columns.map((column) => {
    const cards = column.map((each) => (
      <View
        key={each.card.id}
        onLayout={({ nativeEvent }) => measure(each.card.id, nativeEvent.layout.height)}
      >
        <SlideIn key={each.card.recalledAt} since={each.card.recalledAt}>
          <QueueCard
            {...each}
            minutes={minutesSince(each.card.receivedAt, now)}
            sla={queue.sla}
            isBusy={busy.has(each.card.id)}
            acts={acts}
          />
        </SlideIn>
      </View>
    ));
    return (
      <ScrollView
        key={isNarrow ? 'all' : column[0]?.card.id}
        showsVerticalScrollIndicator={false}
        style={isNarrow ? styles.room : { width, flexGrow: 0, flexShrink: 0 }}
        contentContainerStyle={styles.column}
      >
        {cards}
      </ScrollView>
    );
  });
  const isFull = !isNarrow && (hidden > 0 || left > 0);
  return (
    <View style={styles.room}>
      <View style={atoms.line}>
        <View style={atoms.fill}>{strip}</View>
        {isFull ? (
          <Tappable
            aria-label={
              hidden > 0 ? fillText('{count} more orders', { count: hidden }) : 'Back to the oldest orders'
            }
            onPress={() => scroller.current?.scrollTo({ x: hidden > 0 ? left + count * (width + GAP) : 0 })}
            style={styles.on}
          >
            <AppText translate={false} style={styles.onText}>
              {hidden > 0 ? `+${hidden}` : '1'}
            </AppText>
            <View style={hidden > 0 ? undefined : styles.back}>
              <ChevronRight size={28} color={colors.textOnBrand} />
            </View>
          </Tappable>
        ) : null}
      </View>
      {children}
      <View
        style={styles.room}
        onLayout={({ nativeEvent: { layout } }) => setRoom({ width: layout.width, height: layout.height })}
        onTouchStart={touch}
        onPointerDown={touch}
      >
        {isNarrow ? <View style={styles.narrow}>{drawn}</View> : null}
        {isNarrow || room.width === 0 ? null : (
          <ScrollView
            ref={scroller}
            horizontal
            showsHorizontalScrollIndicator={false}
            scrollEventThrottle={100}
            onScroll={({ nativeEvent }) => setLeft(nativeEvent.contentOffset.x)}
            contentContainerStyle={styles.columns}
          >
            {drawn}
          </ScrollView>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  room: { flex: 1, minHeight: 0 },
  narrow: { flex: 1, minHeight: 0, paddingHorizontal: GAP },
  columns: { gap: GAP, paddingHorizontal: GAP },
  column: { gap: GAP, paddingVertical: GAP },
  on: {
    minWidth: 92,
    minHeight: 48,
    marginTop: spacing.sm,
    marginRight: GAP,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.lg,
    borderRadius: radii.pill,
    backgroundColor: colors.text,
  },
  onText: { fontSize: 24, lineHeight: 30, fontWeight: fontWeight.bold, color: colors.textOnBrand },
  back: { transform: [{ rotate: '180deg' }] },
});
