import { type ReactNode, useRef, useState } from 'react';
import { Animated, type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';
import { type Move, resolveSwipe, takesOver } from './swipeRule';

export interface SwipedRowProps {
  isSelected: boolean;
  /** Called when the row is swiped to the right. */
  onSelect: () => void;
  /** Called when the row is swiped to the left. */
  onOpen: () => void;
  children: ReactNode;
}

const FARTHEST = 76;

/** A row that a finger selects or opens, without looking for the right spot. What it does shows behind it. */
export function SwipedRow({ isSelected, onSelect, onOpen, children }: SwipedRowProps) {
  const [offset] = useState(() => new Animated.Value(0));
  const [isSwiped, setIsSwiped] = useState(false);
  // A mouse touches nothing: it selects text.
  const start = useRef<Move>(null);

  const moveOf = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent): Move => ({
    x: pageX - (start.current?.x ?? pageX),
    y: pageY - (start.current?.y ?? pageY),
  });
  function settle() {
    Animated.spring(offset, { toValue: 0, speed: 28, bounciness: 0, useNativeDriver: false }).start(() =>
      setIsSwiped(false),
    );
  }
  function end(event: GestureResponderEvent) {
    const swipe = resolveSwipe(moveOf(event));
    settle();
    if (swipe === 'select') onSelect();
    if (swipe === 'open') onOpen();
  }

  return (
    <View
      onStartShouldSetResponderCapture={({ nativeEvent }) => {
        const isMouse = 'type' in nativeEvent && nativeEvent.type === 'mousedown';
        start.current = isMouse ? null : { x: nativeEvent.pageX, y: nativeEvent.pageY };
        return false;
      }}
      // A tap stays with what it hits; only a finger that moves sideways belongs to the row.
      onMoveShouldSetResponderCapture={(event) => takesOver(moveOf(event))}
      onResponderGrant={() => setIsSwiped(true)}
      onResponderMove={(event) => offset.setValue(Math.max(-FARTHEST, Math.min(FARTHEST, moveOf(event).x)))}
      onResponderRelease={end}
      onResponderTerminate={settle}
      onResponderTerminationRequest={() => false}
      style={styles.row}
    >
      {isSwiped ? (
        <View aria-hidden style={styles.behind}>
          <AppText style={[styles.word, styles.select]}>{isSelected ? 'UNSELECT' : 'SELECT'}</AppText>
          <AppText style={styles.word}>MORE</AppText>
        </View>
      ) : null}
      <Animated.View
        style={[styles.content, isSwiped && styles.lifted, { transform: [{ translateX: offset }] }]}
      >
        {children}
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flex: 1, minWidth: 0, overflow: 'hidden' },
  content: { flex: 1, flexDirection: 'row', minWidth: 0 },
  lifted: { backgroundColor: colors.surface },
  behind: {
    ...StyleSheet.absoluteFill,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: spacing.md,
    backgroundColor: colors.accentSoft,
  },
  word: { color: colors.brand, fontSize: fontSize.caption, fontWeight: fontWeight.bold },
  select: { color: colors.success },
});
