import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { ScrollView, type ScrollViewProps, StyleSheet, View } from 'react-native';
import { Tappable } from './Tappable';
import { colors, radii, shadows } from './tokens';

export type Strip = Pick<ScrollView, 'scrollTo'>;

export interface SidewaysScrollerProps extends Omit<ScrollViewProps, 'horizontal'> {
  ref?: Ref<Strip>;
}

/** Less is the rounding of a layout. */
const LEAST_HIDDEN = 8;
const ARROW_WIDTH = 36;

/**
 * A row that may be wider than its place: an arrow beside it leads on, and from its end back to the beginning. It lies
 * on nothing, so that whoever presses the last thing in sight opens that.
 */
export function SidewaysScroller({ ref, style, onScroll, ...props }: SidewaysScrollerProps) {
  const strip = useRef<ScrollView>(null);
  /** Where somebody was led to. */
  const wanted = useRef<number>(undefined);
  useImperativeHandle(ref, () => ({
    scrollTo(to) {
      if (typeof to === 'object') wanted.current = to.x;
      strip.current?.scrollTo(to);
    },
  }));
  const measured = useRef({ place: 0, whole: 0, x: 0 });
  const [arrow, setArrow] = useState<'on' | 'back'>();
  const hasArrow = arrow !== undefined;

  // The arrow takes its room from the end of the row, where the last choice may just have been brought into sight.
  useEffect(() => {
    if (hasArrow && wanted.current) strip.current?.scrollTo({ x: wanted.current, animated: false });
  }, [hasArrow]);

  function look(change: Partial<typeof measured.current>) {
    measured.current = { ...measured.current, ...change };
    const { place, whole, x } = measured.current;
    const isWider = place > 0 && whole - place > LEAST_HIDDEN;
    const isAtEnd = whole - (place - ARROW_WIDTH) - x <= LEAST_HIDDEN;
    setArrow(isWider ? (isAtEnd ? 'back' : 'on') : undefined);
  }

  function go() {
    const { place, x } = measured.current;
    strip.current?.scrollTo({ x: arrow === 'back' ? 0 : x + place * 0.7 });
  }

  return (
    <View
      style={[styles.place, style]}
      onLayout={({ nativeEvent }) => look({ place: nativeEvent.layout.width })}
    >
      <ScrollView
        ref={strip}
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={100}
        {...props}
        horizontal
        style={arrow && styles.besideArrow}
        onContentSizeChange={(whole) => look({ whole })}
        onScroll={(event) => {
          look({ x: event.nativeEvent.contentOffset.x });
          onScroll?.(event);
        }}
      />
      {arrow ? <Arrow isBack={arrow === 'back'} onPress={go} /> : null}
    </View>
  );
}

/**
 * An arrow for fingers and mice: whoever uses the keyboard or hears the page gets to each part of the row
 * anyway.
 */
function Arrow({ isBack, onPress }: { isBack: boolean; onPress: () => void }) {
  return (
    <View aria-hidden style={styles.end}>
      <Tappable tabIndex={-1} onPress={onPress} hoveredStyle={styles.hovered} style={styles.arrow}>
        <View style={isBack && styles.back}>
          <ChevronRight size={16} color={colors.brandDark} strokeWidth={2.6} />
        </View>
      </Tappable>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { flexGrow: 0, flexShrink: 0 },
  besideArrow: { marginRight: ARROW_WIDTH },
  end: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    right: 0,
    width: ARROW_WIDTH,
    alignItems: 'center',
    justifyContent: 'center',
  },
  back: { transform: [{ rotate: '180deg' }] },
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
