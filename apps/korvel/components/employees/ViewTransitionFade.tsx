import { useEffect, useState, useSyncExternalStore } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { timing } from '@/ui/animate';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const COVERED_MS = 160;

let isRunning = false;
const listeners = new Set<() => void>();

function cover(next: boolean) {
  isRunning = next;
  for (const listener of [...listeners]) listener();
}

/** Covers the screen while the other view comes up behind: nobody sees half of each. */
export async function switchCovered(work: () => Promise<void>): Promise<void> {
  cover(true);
  try {
    await work();
    await new Promise((resolve) => setTimeout(resolve, COVERED_MS));
  } finally {
    cover(false);
  }
}

const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => listeners.delete(listener);
};
const getRunning = () => isRunning;

export function ViewTransitionFade() {
  const visible = useSyncExternalStore(subscribe, getRunning, getRunning);
  return visible ? <Cover /> : null;
}

function Cover() {
  const [opacity] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const fade = timing(opacity, { toValue: 1, duration: 90 });
    fade.start();
    return () => fade.stop();
  }, [opacity]);
  return (
    <Animated.View style={[styles.cover, { opacity }]}>
      <View style={styles.mark}>
        <AppText translate={false} style={styles.name}>
          Korvel
        </AppText>
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  cover: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    zIndex: 60,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(250, 251, 251, 0.86)',
  },
  mark: {
    paddingHorizontal: spacing.xxl,
    paddingVertical: spacing.lg,
    borderRadius: radii.xl,
    backgroundColor: colors.brand,
  },
  name: { color: colors.textOnBrand, fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold },
});
