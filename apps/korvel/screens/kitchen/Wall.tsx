import ChevronLeft from 'lucide-react-native/icons/chevron-left';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { minutesSince } from '@/apps/korvel/services/preparation/kitchenCards';
import type { KitchenQueue } from '@/apps/korvel/services/preparation/kitchenQueueService';
import { fittingWall, type WallLook, wallLooks } from '@/apps/korvel/services/preparation/wallColumns';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { isPutBy, type QueueActs, QueueCard, wasDone } from './QueueCard';
import { SlideIn } from './SlideIn';
import { useWall, type WallCard } from './useWall';

const GAP = spacing.md;
const WIDEST = 400;
const NARROWEST = 250;

/** A cook who has looked at the newer orders has gone back to the stove by then. */
const BACK_MS = 8000;

/** Guesses how high a card will be, before it was drawn once. */
function guessedHeight(each: WallCard, isLow: boolean): number {
  const { card, before } = each;
  if (isPutBy(each)) return 64;
  const [frame, done, open, more] = isLow ? [130, 44, 46, 21] : [220, 45, 57, 25];
  const notes = (card.note ? 62 : 0) + (card.isUpdated ? 34 : 0);
  return card.dishes.reduce((sum, { id, note, options }) => {
    if (wasDone(before, id)) return sum + done;
    return sum + open + (note ? more : 0) + (options.length > 0 ? more : 0);
  }, frame + notes);
}

const nameOf = ({ card }: WallCard, { isLow, count }: WallLook) => `${count}:${isLow}:${card.id}`;

interface WallProps {
  queue: Pick<KitchenQueue, 'cards' | 'sla'>;
  now: number;
  busy: ReadonlySet<string>;
  finished: ReadonlySet<string>;
  acts: QueueActs;
  /** Above the cards, beside the way to those that don't fit: over them, it lay on a cook's button. */
  strip: ReactNode;
  /** Stands in place of cards. */
  children?: ReactNode;
}

/** The longest waiting at the top left, then down, then right. On a phone, one below the other. */
export function Wall({ queue, now, busy, finished, acts, strip, children }: WallProps) {
  const { width: windowWidth } = useWindowDimensions();
  const [room, setRoom] = useState({ width: 0, height: 0 });
  const { wall, isTouched, touch } = useWall(queue.cards, busy.size > 0);
  /** By how much a card was higher than guessed, in each look that it was drawn in. */
  const measured = useRef<ReadonlyMap<string, number>>(new Map());
  const [errors, setErrors] = useState(measured.current);
  const scroller = useRef<ScrollView>(null);
  const [left, setLeft] = useState(0);

  const inner = room.width - 2 * GAP;
  const isNarrow = windowWidth < 700;
  const usual = isNarrow ? 1 : Math.max(2, Math.round(inner / WIDEST));
  const heightIn = (look: WallLook) => (each: WallCard) =>
    guessedHeight(each, look.isLow) + (errors.get(nameOf(each, look)) ?? 0) + GAP;
  const fitting = isNarrow
    ? { look: { isLow: false, count: 1 }, columns: [wall] }
    : fittingWall(
        wall,
        wallLooks(usual, Math.floor((inner + GAP) / (NARROWEST + GAP))),
        heightIn,
        room.height - GAP,
      );
  // No card changes its size under a hand.
  const [calmLook, setCalmLook] = useState(fitting.look);
  if (!isTouched && !sameRecord(calmLook, fitting.look)) setCalmLook(fitting.look);
  const look = isTouched && !isNarrow ? calmLook : fitting.look;
  const columns =
    look === fitting.look ? fitting.columns : fittingWall(wall, [look], heightIn, room.height - GAP).columns;
  const width = (inner - GAP * (look.count - 1)) / look.count;
  const hidden = columns.slice(Math.round(left / (width + GAP)) + look.count).flat();
  // A small new order may stand there, and a large one that waits longer not.
  const waits = hidden
    .filter((each) => !each.isGone && !isPutBy(each) && each.card.status !== 'cancelled')
    .map(({ card }) => minutesSince(card.receivedAt, now));
  const longest = waits.length > 0 ? ` · ${Math.max(...waits)} min` : '';

  function measure(each: WallCard, height: number) {
    const name = nameOf(each, look);
    const error = height - guessedHeight(each, look.isLow);
    if (Math.abs((measured.current.get(name) ?? 0) - error) < 1) return;
    measured.current = new Map(measured.current).set(name, error);
    if (!isTouched) setErrors(measured.current);
  }
  // A card that has grown or shrunk under a hand finds its place when the hand is gone.
  if (!isTouched && errors !== measured.current) setErrors(measured.current);

  const showOldest = () => scroller.current?.scrollTo({ x: 0 });
  useEffect(() => {
    if (isTouched || left === 0) return;
    const timer = setTimeout(() => scroller.current?.scrollTo({ x: 0 }), BACK_MS);
    return () => clearTimeout(timer);
  }, [isTouched, left]);

  const drawn = columns.map((column) => {
    const cards = column.map((each) => (
      <View key={each.card.id} onLayout={({ nativeEvent }) => measure(each, nativeEvent.layout.height)}>
        <SlideIn key={each.card.recalledAt} since={each.card.recalledAt}>
          <QueueCard
            {...each}
            isLow={look.isLow}
            minutes={minutesSince(each.card.receivedAt, now)}
            sla={queue.sla}
            isBusy={busy.has(each.card.id)}
            isFinished={finished.has(each.card.id)}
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
  return (
    <View style={styles.room}>
      <View style={atoms.line}>
        <View style={atoms.fill}>{strip}</View>
        {!isNarrow && left > 0 ? (
          <Tappable aria-label="Back to the oldest orders" onPress={showOldest} style={styles.on}>
            <ChevronLeft size={28} color={colors.textOnBrand} />
            <AppText style={styles.onText}>Oldest</AppText>
          </Tappable>
        ) : null}
        {!isNarrow && hidden.length > 0 ? (
          <Tappable
            aria-label={fillText('{count} more orders', { count: hidden.length })}
            onPress={() => scroller.current?.scrollTo({ x: left + look.count * (width + GAP) })}
            style={styles.on}
          >
            <AppText translate={false} style={styles.onText}>
              {`+${hidden.length}${longest}`}
            </AppText>
            <ChevronRight size={28} color={colors.textOnBrand} />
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
});
