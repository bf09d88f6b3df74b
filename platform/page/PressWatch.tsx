import { useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import type { PressWatchProps } from './PressWatch.types';

/** A finger that moves further scrolls. */
const MOST_MOVED = 12;

interface Holder {
  contains?(other: unknown): boolean;
}

/** Hears which control below it is used, also on cards over the page. What else may not be pressed has to be covered. */
export function PressWatch({ watcher, children }: PressWatchProps) {
  const from = useRef({ pageX: 0, pageY: 0 });
  function hear({ target }: { target: unknown }) {
    const lit = watcher?.lit() as Holder | null | undefined;
    if (lit?.contains?.(target)) setTimeout(() => watcher?.onUse(), 0);
  }
  const listeners = watcher && {
    onTouchStartCapture({ nativeEvent }: GestureResponderEvent) {
      from.current = nativeEvent;
    },
    onTouchEndCapture(event: GestureResponderEvent) {
      const { pageX, pageY } = event.nativeEvent;
      const moved = Math.hypot(pageX - from.current.pageX, pageY - from.current.pageY);
      if (moved <= MOST_MOVED) hear(event);
    },
    // A screen reader presses without touching.
    onClickCapture: hear,
  };
  return (
    <View style={styles.all} {...listeners}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ all: { flex: 1 } });
