import { StyleSheet, View } from 'react-native';
import type { BoardEntry } from '@/apps/korvel/services/preparation/guestsBoard';
import type { KitchenPlace } from '@/apps/korvel/services/preparation/kitchenCards';
import { fillText } from '@/platform/values/filledText';
import { nearTimeText } from '@/platform/values/timeTexts';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii } from '@/ui/tokens';
import { placeText } from './kitchenWords';

const LOOKS: Readonly<Record<BoardEntry['status'], { badge: string; color: string; surface: string }>> = {
  ready: { badge: 'Ready now', color: '#047857', surface: '#E1F8EE' },
  picked_up: { badge: 'Picked up', color: '#0F766E', surface: '#DFF7F3' },
  cancelled: { badge: 'Please see counter', color: '#B91C1C', surface: '#FFF0F2' },
  preparing: { badge: 'Preparing', color: '#B45309', surface: '#FFF6D8' },
  queued: { badge: 'Order received', color: '#1D4ED8', surface: '#EAF1FF' },
  completed: { badge: 'Picked up', color: '#0F766E', surface: '#DFF7F3' },
};

const guestsPlace = (place: KitchenPlace): string => {
  if (place === 'Take-out') return 'Takeaway';
  return place === 'Counter' ? 'Counter order' : placeText(place);
};

interface BoardCardProps {
  entry: BoardEntry;
  scale: number;
  isLarge: boolean;
  /** Called out just now. */
  isNewest: boolean;
}

/** The number is what a guest looks for, from across the room. */
export function BoardCard({ entry, scale, isLarge, isNewest }: BoardCardProps) {
  const say = useVisibleText();
  const { badge, color, surface } = LOOKS[entry.status];
  const [ground, ink, badgeGround, badgeInk] = isNewest
    ? [color, colors.textOnBrand, colors.textOnBrand, color]
    : [surface, colors.text, color, colors.textOnBrand];
  const items = fillText(entry.count === 1 ? '{count} item · {time}' : '{count} items · {time}', {
    count: writeQuantity(entry.count),
    time: nearTimeText(entry.createdAt),
  });
  const text = (size: number) => ({ fontSize: size * scale, lineHeight: size * scale * 1.28 });
  const number = (
    <AppText
      translate={false}
      numberOfLines={1}
      adjustsFontSizeToFit
      minimumFontScale={0.3}
      style={[styles.number, text(isLarge ? 100 : 52), { color: isNewest ? ink : color }]}
    >
      {entry.called}
    </AppText>
  );
  const state = (
    <AppText
      numberOfLines={1}
      style={[
        styles.badge,
        text(isLarge ? 24 : 18),
        {
          color: badgeInk,
          backgroundColor: badgeGround,
          paddingHorizontal: 16 * scale,
          paddingVertical: 4 * scale,
        },
      ]}
    >
      {badge}
    </AppText>
  );
  const place = say(guestsPlace(entry.place));
  return (
    <View
      role="group"
      aria-label={entry.orderNumber}
      style={[
        styles.card,
        isLarge && styles.large,
        {
          gap: (isLarge ? 24 : 2) * scale,
          paddingHorizontal: (isLarge ? 30 : 18) * scale,
          paddingVertical: 10 * scale,
        },
        { borderColor: color, backgroundColor: ground, borderWidth: Math.max(2, 4 * scale) },
      ]}
    >
      {isLarge ? (
        <>
          <View style={styles.called}>{number}</View>
          <View style={atoms.fill}>
            {state}
            <AppText translate={false} numberOfLines={1} style={[styles.place, text(31), { color: ink }]}>
              {place}
            </AppText>
            <AppText numberOfLines={1} style={[styles.items, text(21), { color: ink }]}>
              {items}
            </AppText>
          </View>
        </>
      ) : (
        <>
          <View style={styles.line}>
            <View style={styles.called}>{number}</View>
            {state}
          </View>
          <AppText translate={false} numberOfLines={1} style={[styles.items, text(19), { color: ink }]}>
            {`${place} · ${say(items)}`}
          </AppText>
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { flex: 1, minWidth: 0, justifyContent: 'center', borderRadius: radii.xl, overflow: 'hidden' },
  large: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-start' },
  called: { flexShrink: 1, minWidth: 0 },
  number: { fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  badge: {
    alignSelf: 'flex-start',
    borderRadius: radii.pill,
    overflow: 'hidden',
    fontWeight: fontWeight.semibold,
  },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  place: { fontWeight: fontWeight.bold },
  items: { fontWeight: fontWeight.semibold },
});
