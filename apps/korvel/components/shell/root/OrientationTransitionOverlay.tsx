/*
 * Covers the window with a picture of the current route while it changes between upright and wide,
 * then fades out. An announced turn starts a cover that a fallback timer ends if the window never
 * follows; a real change of shape starts or renews one and schedules its end at once. A cover that
 * runs its course goes through cover, scheduleHide and fadeAway, which share a show number, a
 * start time and two timers held in refs.
 */
import { usePathname } from 'expo-router';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { Animated, Easing, Image, StyleSheet, useWindowDimensions, View } from 'react-native';
import { getKorvelRouteVisual } from '@/apps/korvel/services/navigation/routeVisuals';
import { korvelAppLogoMark } from '@/apps/korvel/services/shell/appLogo';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { onNextFrame } from '@/platform/app/background';
import { orientation, type ScreenOrientation } from '@/platform/device/orientation';
import { timing } from '@/ui/animate';

const leastVisibleMs = 70;
const settleMs = 24;
const fallbackMs = 360;

const fadeOut = { toValue: 0, duration: 100 };
const grow = { toValue: 1, duration: 90 };

function animate(value: Animated.Value, to: { toValue: number; duration: number }) {
  return timing(value, { ...to, easing: Easing.out(Easing.cubic), isInteraction: false });
}

/** Every show has a number, so that a timer of an earlier one finds out that it is late. */
function useCover() {
  const [opacity] = useState(() => new Animated.Value(0));
  const [scale] = useState(() => new Animated.Value(0.97));
  const [visible, setVisible] = useState(false);
  const show = useRef(0);
  // Null means that nothing is covered. It is a ref beside the visible state, so that timers and
  // callbacks read the present value and not that of an old render.
  const shownAt = useRef<number | null>(null);
  const timers = useRef<{ hide?: ReturnType<typeof setTimeout>; fallback?: ReturnType<typeof setTimeout> }>(
    {},
  );

  function clearTimers() {
    clearTimeout(timers.current.hide);
    clearTimeout(timers.current.fallback);
  }

  function fadeAway(number: number) {
    if (number !== show.current || shownAt.current === null) return;
    animate(opacity, fadeOut).start(({ finished }) => {
      // A new cover sets the opacity and thereby stops a running fade, which then reports that it
      // did not finish. Going on here would take the newer cover away.
      if (!finished || number !== show.current) return;
      clearTimers();
      shownAt.current = null;
      setVisible(false);
    });
  }

  function scheduleHide(number: number) {
    if (number !== show.current || shownAt.current === null) return;
    const seenFor = Date.now() - shownAt.current;
    clearTimeout(timers.current.hide);
    // A cover seen for 30 ms waits another 40 + 24 = 64 ms; one seen for 360 ms waits just 24. Two
    // frames more give the new arrangement time to be painted underneath.
    timers.current.hide = setTimeout(
      () => onNextFrame(() => onNextFrame(() => fadeAway(number))),
      Math.max(0, leastVisibleMs - seenFor) + settleMs,
    );
  }

  function cover(): number {
    show.current += 1;
    const number = show.current;
    clearTimers();
    // A cover that is renewed while still in sight keeps its first start time, so the least time
    // is not counted twice.
    shownAt.current ??= Date.now();
    setVisible(true);
    opacity.setValue(1);
    scale.setValue(0.97);
    animate(scale, grow).start();
    // Ends a cover for which no change of the window schedules a hide.
    timers.current.fallback = setTimeout(() => scheduleHide(number), fallbackMs);
    return number;
  }

  function stop() {
    // Clearing timers does not reach a callback that already waits for a frame; the raised number
    // makes it return without effect.
    show.current += 1;
    clearTimers();
    opacity.stopAnimation();
    scale.stopAnimation();
  }

  const isCovering = () => shownAt.current !== null;

  return { opacity, scale, visible, isCovering, cover, scheduleHide, stop };
}

/** Hides the screen's new arrangement while the device turns. */
export function OrientationTransitionOverlay() {
  const { width, height } = useWindowDimensions();
  const { opacity, scale, visible, ...actions } = useCover();
  const isWide = width > height;
  // Shape and width as of the last accepted turn. If a keyboard shrinks 400 × 800 to 400 × 350,
  // the shape is wide but the width is the same: this stays upright, and closing the keyboard is
  // no turn either.
  const before = useRef({ isWide, width });

  // An effect event sees the current shape and cover, although the subscription is made only once.
  const announce = useEffectEvent((turned: ScreenOrientation) => {
    // A browser tells of the turn when the window has turned already: that cover is on its way out.
    const isOver = (turned === 'landscape') === isWide && actions.isCovering();
    if (!isOver) actions.cover();
  });
  const stop = useEffectEvent(actions.stop);
  useEffect(() => {
    const unsubscribe = orientation.subscribe(announce);
    return () => {
      unsubscribe();
      stop();
    };
  }, []);

  const flip = useEffectEvent(() => {
    // A keyboard leaves a short phone's screen wider than high, and turns nothing.
    if (before.current.width === width) return;
    before.current = { isWide, width };
    // The window has its new shape already, so the end is scheduled without waiting for the
    // fallback.
    actions.scheduleHide(actions.cover());
  });
  // Before the new arrangement is painted even once.
  useLayoutEffect(() => {
    if (before.current.isWide !== isWide) flip();
  }, [isWide]);

  return visible ? <Cover opacity={opacity} scale={scale} /> : null;
}

function Cover({ opacity, scale }: { opacity: Animated.Value; scale: Animated.Value }) {
  const route = cleanKorvelRoute(usePathname());
  const { accent, image } = getKorvelRouteVisual(route);
  // The dashboard shows the app's logo even if it has a picture of its own, as does a route
  // without one.
  const picture = (route === '/korvel/dashboard' ? undefined : image) ?? korvelAppLogoMark;
  // Touches pass through to the screen below, and screen readers skip the cover.
  return (
    <Animated.View pointerEvents="none" aria-hidden style={[styles.cover, { opacity }]}>
      <Animated.View style={{ transform: [{ scale }] }}>
        <View style={[styles.glow, { backgroundColor: accent, shadowColor: accent }]} />
        <Image source={picture} resizeMode="contain" style={styles.picture} />
      </Animated.View>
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
    zIndex: 30000,
    elevation: 30000,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: businessBackground,
  },
  glow: {
    position: 'absolute',
    top: 16,
    right: 16,
    bottom: 16,
    left: 16,
    borderRadius: 60,
    opacity: 0.16,
    shadowOpacity: 0.8,
    shadowRadius: 40,
    shadowOffset: { width: 0, height: 0 },
  },
  picture: { width: 116, height: 116 },
});
