import { LinearGradient } from 'expo-linear-gradient';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { type Ref, useRef, useState } from 'react';
import { ScrollView, type ScrollViewProps, StyleSheet, View } from 'react-native';
import { colors } from './tokens';

export interface SidewaysScrollerProps extends Omit<ScrollViewProps, 'horizontal'> {
  ref?: Ref<ScrollView>;
}

/** Less is the rounding of a layout. */
const LEAST_HIDDEN = 8;

/** A row that may be wider than its place: an arrow at its end tells that there is more. */
export function SidewaysScroller({ style, onScroll, ...props }: SidewaysScrollerProps) {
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

  return (
    <View style={[styles.place, style]}>
      <ScrollView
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
      {hidden.before ? <More side="before" /> : null}
      {hidden.after ? <More side="after" /> : null}
    </View>
  );
}

function More({ side }: { side: 'before' | 'after' }) {
  return (
    <LinearGradient
      pointerEvents="none"
      aria-hidden
      colors={['#FFFFFF00', '#FFFFFFF2']}
      start={{ x: 0, y: 0 }}
      end={{ x: 1, y: 0 }}
      style={[styles.more, side === 'after' ? styles.after : styles.before]}
    >
      <ChevronRight size={16} color={colors.brand} strokeWidth={2.6} />
    </LinearGradient>
  );
}

const styles = StyleSheet.create({
  place: { flexGrow: 0, flexShrink: 0 },
  more: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    width: 34,
    alignItems: 'flex-end',
    justifyContent: 'center',
  },
  after: { right: 0 },
  before: { left: 0, transform: [{ rotate: '180deg' }] },
});
