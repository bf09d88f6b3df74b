import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { ScrollView, type ScrollViewProps, StyleSheet, View } from 'react-native';
import { Tappable } from './Tappable';
import { colors, radii, shadows } from './tokens';

export interface SidewaysScrollerProps extends Omit<ScrollViewProps, 'horizontal'> {
  ref?: Ref<ScrollView>;
}

/** Less is the rounding of a layout. */
const LEAST_HIDDEN = 8;

/** A row that may be wider than its place: an arrow at its end leads on. */
export function SidewaysScroller({ ref, style, onScroll, ...props }: SidewaysScrollerProps) {
  const strip = useRef<ScrollView>(null);
  useImperativeHandle(ref, () => strip.current as ScrollView);
  const measured = useRef({ room: 0, whole: 0, x: 0 });
  const [hidden, setHidden] = useState({ before: false, after: false });

  function look(change: Partial<typeof measured.current>) {
    measured.current = { ...measured.current, ...change };
    const { room, whole, x } = measured.current;
    const before = x > LEAST_HIDDEN;
    const after = whole - room - x > LEAST_HIDDEN;
    setHidden((current) =>
      current.before === before && current.after === after ? current : { before, after },
    );
  }

  function go(direction: 1 | -1) {
    const { room, x } = measured.current;
    strip.current?.scrollTo({ x: Math.max(0, x + direction * room * 0.7) });
  }

  return (
    <View style={[styles.place, style]}>
      <ScrollView
        ref={strip}
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={100}
        {...props}
        horizontal
        onLayout={({ nativeEvent }) => look({ room: nativeEvent.layout.width })}
        onContentSizeChange={(whole) => look({ whole })}
        onScroll={(event) => {
          look({ x: event.nativeEvent.contentOffset.x });
          onScroll?.(event);
        }}
      />
      {hidden.before ? <More side="before" onPress={() => go(-1)} /> : null}
      {hidden.after ? <More side="after" onPress={() => go(1)} /> : null}
    </View>
  );
}

/** For fingers and mice: whoever uses the keyboard or hears the page gets to each part of the row anyway. */
function More({ side, onPress }: { side: 'before' | 'after'; onPress: () => void }) {
  return (
    <View pointerEvents="box-none" aria-hidden style={[styles.end, styles[side]]}>
      <Tappable
        tabIndex={-1}
        onPress={onPress}
        hitSlop={8}
        hoveredStyle={styles.hovered}
        style={styles.arrow}
      >
        <ChevronRight size={16} color={colors.brandDark} strokeWidth={2.6} />
      </Tappable>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { flexGrow: 0, flexShrink: 0 },
  end: { position: 'absolute', top: 0, bottom: 0, justifyContent: 'center', zIndex: 2 },
  after: { right: 2 },
  before: { left: 2, transform: [{ rotate: '180deg' }] },
  arrow: {
    width: 28,
    height: 28,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.pill,
    backgroundColor: colors.surface,
    ...shadows.card,
  },
  hovered: { backgroundColor: colors.accentSofter },
});
