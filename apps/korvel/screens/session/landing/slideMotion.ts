import { Animated, Easing } from 'react-native';
import { spring, timing } from '@/ui/animate';
import { isMotionReduced } from '@/ui/useReducedMotion';

const sine = Easing.inOut(Easing.sin);

/** How far the thumb can go, and how near the end counts as there. */
export const slideTravel = (trackWidth: number, thumbWidth: number) =>
  Math.max(trackWidth - thumbWidth - 8, 10);
const opensAt = (offset: number, travel: number) => offset >= travel * 0.85;

/** The thumb of the slide: where it is, how it is stretched, and how it moves by itself. */
export function createSlideMotion() {
  const offset = new Animated.Value(0);
  const label = new Animated.Value(1);
  const wide = new Animated.Value(1);
  const high = new Animated.Value(1);
  let hint: Animated.CompositeAnimation | undefined;
  let resting: ReturnType<typeof setTimeout> | undefined;
  let heldAt = 0;
  let draggedTo = 0;

  const move = (value: Animated.Value, toValue: number, duration: number, easing = sine) =>
    timing(value, { toValue, duration, easing });
  const stretch = (toWide: number, toHigh: number, duration: number) =>
    Animated.parallel([move(wide, toWide, duration), move(high, toHigh, duration)]);

  function showHint() {
    hint?.stop();
    if (isMotionReduced()) return;
    hint = Animated.loop(
      Animated.sequence([
        stretch(1.14, 0.88, 200),
        Animated.parallel([move(offset, 34, 320, Easing.out(Easing.quad)), stretch(0.86, 1.14, 320)]),
        stretch(1.08, 0.93, 110),
        stretch(1, 1, 90),
        Animated.parallel([move(offset, 0, 270, Easing.in(Easing.quad)), stretch(0.84, 1.16, 270)]),
        stretch(1.2, 0.82, 160),
        stretch(0.96, 1.04, 180),
        stretch(1, 1, 160),
        Animated.delay(1000),
      ]),
    );
    hint.start();
  }

  function rest() {
    offset.setValue(0);
    wide.setValue(1);
    high.setValue(1);
    move(label, 1, 200).start();
    showHint();
  }

  function stop() {
    clearTimeout(resting);
    hint?.stop();
    hint = undefined;
  }

  return {
    offset,
    label,
    wide,
    high,
    showHint,
    stop,

    hold() {
      stop();
      heldAt = 0;
      draggedTo = 0;
      offset.stopAnimation((standing) => {
        heldAt = standing;
        draggedTo = Math.max(draggedTo, standing);
      });
      move(label, 0.25, 150).start();
      Animated.sequence([stretch(0.85, 1.18, 120), stretch(1, 1, 200)]).start();
    },

    drag(distance: number, travel: number) {
      const dragged = Math.min(Math.max(distance, 0), travel);
      draggedTo = Math.min(heldAt + dragged, travel);
      offset.setValue(draggedTo);
      wide.setValue(1 + 0.2 * (dragged / travel));
      high.setValue(1 - 0.12 * (dragged / travel));
    },

    /** Opens when the thumb was let go near the end; springs back otherwise. */
    release(travel: number, onOpen: () => void) {
      if (opensAt(draggedTo, travel)) this.open(travel, onOpen);
      else this.fallBack();
    },

    open(travel: number, onOpen: () => void) {
      stop();
      Animated.parallel([move(offset, travel, 100), stretch(1.3, 0.75, 100)]).start();
      resting = setTimeout(() => {
        onOpen();
        resting = setTimeout(rest, 500);
      }, 100);
    },

    fallBack() {
      const back = spring(offset, { toValue: 0, bounciness: 12, speed: 12 });
      Animated.parallel([back, stretch(1, 1, 300)]).start(({ finished }) => {
        if (finished) rest();
      });
    },
  };
}
