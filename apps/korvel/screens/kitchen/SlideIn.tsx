import { type ReactNode, useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';
import { timing } from '@/ui/animate';

/** A dish that came back earlier just stands there. */
const NEW_MS = 5000;

/** A dish that was taken back from the finished ones comes in from the side, so that the cook sees where it went. */
export function SlideIn({ since, children }: { since?: string; children: ReactNode }) {
  const [isNew] = useState(() => since !== undefined && Date.now() - Date.parse(since) < NEW_MS);
  const [shown] = useState(() => new Animated.Value(isNew ? 0 : 1));
  useEffect(() => {
    if (isNew) timing(shown, { toValue: 1, duration: 420, easing: Easing.out(Easing.cubic) }).start();
  }, [isNew, shown]);
  if (!isNew) return children;
  const from = (start: number, end: number) =>
    shown.interpolate({ inputRange: [0, 1], outputRange: [start, end] });
  return (
    <Animated.View
      style={{ opacity: shown, transform: [{ translateX: from(100, 0) }, { scale: from(0.94, 1) }] }}
    >
      {children}
    </Animated.View>
  );
}
