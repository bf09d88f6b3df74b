/*
 * Shows a tutorial as a dialog with one slide at a time, moved by Back and Next. The outer
 * component mounts the player only while a tutorial is given. Inside, the slide index decides the
 * text, the drawing, the dots, the buttons and when the pulse starts over. Closing fades the panel
 * first and reports to the parent from the end of that fade. The player doesn't unmount itself:
 * the parent has to drop `tutorial` after `onClose`.
 */
import ArrowLeft from 'lucide-react-native/icons/arrow-left';
import ArrowRight from 'lucide-react-native/icons/arrow-right';
import { useEffect, useState } from 'react';
import { Animated, Easing, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { getKorvelMenuIconForRoute } from '@/apps/korvel/components/shell/menu/menuIconForRoute';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { LearnSlide, LearnTutorial } from '@/apps/korvel/services/learning/tutorials';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { timing } from '@/ui/animate';
import { atoms } from '@/ui/atoms';
import { X } from '@/ui/icons/lineIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { Tappable } from '@/ui/Tappable';
import { breakpoints, colors, fontWeight, radii, shadows, spacing } from '@/ui/tokens';
import { useReducedMotion } from '@/ui/useReducedMotion';
import { SlideVisual } from './visuals/SlideVisual';

/**
 * Share of the window's width that a slide travels: 140 on a window 400 wide.
 */
const SLIDE_IN = 0.35;
/**
 * Half of a pulse. Up and down together take 2200 ms.
 */
const BEAT_MS = 1100;
const MOST_WIDE = 540;

export interface TutorialPlayerProps {
  /** Absent: nothing shows. */
  tutorial?: LearnTutorial;
  /** True only after the last slide. */
  onClose: (isCompleted: boolean) => void;
  /** The page that the tutorial teaches. */
  moduleRoute?: string;
  /**
   * Has to be a six-digit hex colour, because two alpha digits are appended to it for the tints
   * and borders.
   */
  moduleColor?: string;
  moduleLabel?: string;
}

export function TutorialPlayer({ tutorial, ...props }: TutorialPlayerProps) {
  // The key makes React mount a new player for another tutorial. Without it the slide index of the
  // last one would carry over.
  return tutorial ? <OpenPlayer key={tutorial.id} tutorial={tutorial} {...props} /> : null;
}

/**
 * Never gives an empty list. A tutorial without slides gets one fallback slide, which is first and
 * last at once, so its button reads "Got it!" and closes the tutorial as completed.
 */
const slidesOf = ({ slides, title }: LearnTutorial): readonly LearnSlide[] =>
  slides.length > 0
    ? slides
    : [
        {
          title,
          body: 'This guide is being prepared. You can close this and continue using Korvel.',
          visual: 'welcome-generic',
        },
      ];

/** Marks the control that a drawing is about, for as long as the player is open. */
function usePulse(slide: number): Animated.Value {
  // Kept in state so that one animated value lives through every render. A new value on each
  // render would cut the drawing off from the running loop.
  const [pulse] = useState(() => new Animated.Value(0));
  const isStill = useReducedMotion();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each slide begins with a new beat
  useEffect(() => {
    // Reset before the check for reduced motion, so a drawing that keeps still rests at 0 and not
    // halfway through a beat.
    pulse.setValue(0);
    if (isStill) return;
    const beat = (toValue: number) =>
      timing(pulse, { toValue, duration: BEAT_MS, easing: Easing.inOut(Easing.ease) });
    // The sequence ends at 0, where the next round begins, so the loop repeats without a jump.
    const loop = Animated.loop(Animated.sequence([beat(1), beat(0)]));
    loop.start();
    // Runs before the next slide's effect as well as on unmount, so two loops never drive the same
    // value.
    return () => loop.stop();
  }, [slide, isStill, pulse]);
  return pulse;
}

/**
 * Fits the panel to the window. If 400 by 800 counts as a phone, the panel is 376 wide and at most
 * 672 high, with a drawing of 260, since 34% of the height would be 272. At 1280 by 800 on a
 * larger screen they are 540, 720 and 280.
 */
function sizesFor(width: number, height: number) {
  const isPhone = width < breakpoints.mobile;
  // Only a phone can be upright here. A tall window at or above the breakpoint gets the sizes of a
  // large screen.
  const isUpright = isPhone && height > width;
  return {
    isUpright,
    panelWidth: Math.min(width - (isPhone ? 24 : 48), MOST_WIDE),
    panelHeight: Math.min(height - 64, height * (isPhone ? 0.84 : 0.9)),
    // On a phone held upright there is room below the text as well.
    visualHeight: isUpright
      ? Math.min(height * 0.34, 260)
      : isPhone
        ? Math.min(height * 0.24, 156)
        : Math.min(height * 0.4, 280),
  };
}

function OpenPlayer({
  tutorial,
  onClose,
  moduleRoute,
  moduleColor = colors.brand,
  moduleLabel,
}: TutorialPlayerProps & { tutorial: LearnTutorial }) {
  const { width, height } = useWindowDimensions();
  // The window's size is read on each render, so turning the device lays the open player out anew
  // and keeps the slide.
  const { isUpright, panelWidth, panelHeight, visualHeight } = sizesFor(width, height);
  const { vertical } = useBusinessWorkspace();
  const say = useVisibleText();
  const slides = slidesOf(tutorial);
  const [index, setIndex] = useState(0);
  const [panel] = useState(() => new Animated.Value(0));
  const [offset] = useState(() => new Animated.Value(0));
  const [opacity] = useState(() => new Animated.Value(1));
  const pulse = usePulse(index);
  // The index may point past the end if the same tutorial comes back with fewer slides. Passing an
  // empty list then yields the fallback slide.
  const slide = slides[index] ?? slidesOf({ ...tutorial, slides: [] })[0];
  const isLast = index === slides.length - 1;
  const tint = `${moduleColor}18`;

  // Fades the panel in once on mount, since the animated value stays the same object.
  useEffect(() => timing(panel, { toValue: 1, duration: 220 }).start(), [panel]);

  // `onClose` waits for the fade, because a parent that removed the tutorial at once would cut it
  // off. The end of the fade is not checked for `finished`, so an interrupted one reports too.
  const close = (isCompleted: boolean) =>
    timing(panel, { toValue: 0, duration: 180 }).start(() => onClose(isCompleted));

  /** The old slide leaves to one side, the new one comes from the other. */
  function go(by: 1 | -1) {
    Animated.parallel([
      timing(offset, { toValue: -by * SLIDE_IN * width, duration: 160 }),
      timing(opacity, { toValue: 0, duration: 140 }),
    ]).start(({ finished }) => {
      // A second tap while the slide is leaving stops this run and starts another from the same
      // index. Without this check both could move it. Two quick taps on Next therefore advance one
      // slide.
      if (!finished) return;
      // The content changes while the slide is fully transparent, and the jump to the other side
      // happens before it fades in, so neither is seen. The new index also restarts the pulse.
      setIndex(index + by);
      offset.setValue(by * SLIDE_IN * width);
      Animated.parallel([
        timing(offset, { toValue: 0, duration: 220 }),
        timing(opacity, { toValue: 1, duration: 200 }),
      ]).start();
    });
  }

  // The fallback above always supplies a slide, so this serves to narrow the type. It has to stay
  // below the hooks, which must run on every render.
  if (!slide) return null;
  const Icon = moduleRoute && getKorvelMenuIconForRoute(moduleRoute);
  // The index counts from 0, so the first of five slides reads "1 of 5".
  const step = fillText('{at} of {count}', { at: index + 1, count: slides.length });
  return (
    <ModalLayer
      visible
      animated={false}
      onClose={() => close(false)}
      name={tutorial.title}
      closeName="Close"
      style={{ width: panelWidth, maxHeight: panelHeight }}
    >
      <Animated.View style={[styles.panel, { borderColor: tint, opacity: panel }]}>
        <View style={[styles.head, { backgroundColor: tint }]}>
          <View style={atoms.words}>
            <AppText role="heading" numberOfLines={1} style={styles.tutorial}>
              {tutorial.title}
            </AppText>
            <AppText translate={false} aria-live="polite" style={[styles.step, { color: moduleColor }]}>
              {[moduleLabel && say(moduleLabel), say(step)].filter(Boolean).join(' · ')}
            </AppText>
          </View>
          {moduleRoute ? (
            <Tappable
              aria-label={fillText('Go to {name}', { name: say(pageName(moduleRoute, vertical)) })}
              onPress={() => {
                // Leaving for the page counts as not completed, even from the last slide. The
                // navigation doesn't wait for the fade.
                close(false);
                void pushRoute(moduleRoute);
              }}
              style={[styles.goTo, { borderColor: `${moduleColor}55` }]}
            >
              {Icon ? <Icon size={16} color={moduleColor} /> : null}
              {isUpright ? null : (
                <AppText style={{ color: moduleColor, fontWeight: fontWeight.semibold }}>
                  {fillText('Go to {name}', { name: say(pageName(moduleRoute, vertical)) })}
                </AppText>
              )}
              <ArrowRight size={16} color={moduleColor} />
            </Tappable>
          ) : null}
          <Tappable aria-label="Close" hitSlop={4} onPress={() => close(false)} style={styles.close}>
            <X size={20} color={moduleColor} />
          </Tappable>
        </View>
        <Animated.View style={[styles.slide, { opacity, transform: [{ translateX: offset }] }]}>
          <ScrollView bounces={false}>
            <View style={[styles.visual, { height: visualHeight, backgroundColor: tint }]}>
              <SlideVisual
                visualKey={slide.visual}
                pulse={pulse}
                width={panelWidth - 2}
                height={visualHeight}
                intro={index === 0}
              />
            </View>
            <View style={styles.words}>
              <AppText role="heading" style={styles.title}>
                {slide.title}
              </AppText>
              <AppText style={styles.body}>{slide.body}</AppText>
            </View>
          </ScrollView>
        </Animated.View>
        <View aria-hidden style={styles.dots}>
          {slides.map((each, dot) => (
            <View
              key={each.title + each.visual}
              style={[
                styles.dot,
                dot < index && { backgroundColor: `${moduleColor}59` },
                dot === index && { width: 20, backgroundColor: moduleColor },
              ]}
            />
          ))}
        </View>
        <View style={styles.foot}>
          {index > 0 ? (
            <Tappable onPress={() => go(-1)} style={styles.back}>
              <ArrowLeft size={18} color={colors.textMuted} />
              <AppText muted style={atoms.semibold}>
                Back
              </AppText>
            </Tappable>
          ) : (
            <View />
          )}
          <Tappable
            onPress={() => (isLast ? close(true) : go(1))}
            style={[styles.next, { backgroundColor: moduleColor }]}
          >
            <AppText style={styles.nextText}>{isLast ? 'Got it!' : 'Next'}</AppText>
            {isLast ? null : <ArrowRight size={18} color={colors.textOnBrand} />}
          </Tappable>
        </View>
      </Animated.View>
    </ModalLayer>
  );
}

/**
 * `flexShrink` on the panel and the slide lets the scrolling part give way when the content is too
 * high, so the head and the buttons stay in view. The panel's `overflow` clips a slide as it moves
 * sideways. Its border of 1 on each side is why the drawing is 2 narrower than the panel.
 */
const styles = StyleSheet.create({
  panel: {
    ...shadows.drawer,
    flexShrink: 1,
    overflow: 'hidden',
    borderRadius: 28,
    borderWidth: 1,
    backgroundColor: colors.surface,
  },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingLeft: spacing.lg,
    paddingRight: spacing.sm,
    paddingVertical: spacing.sm,
  },
  tutorial: { fontSize: 15, lineHeight: 20, fontWeight: fontWeight.bold },
  step: { fontSize: 13, lineHeight: 18, fontWeight: fontWeight.semibold },
  goTo: {
    minHeight: 40,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: spacing.md,
    borderRadius: radii.pill,
    borderWidth: 1,
  },
  close: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center', borderRadius: radii.pill },
  slide: { flexShrink: 1, minHeight: 0 },
  visual: { overflow: 'hidden' },
  words: { gap: 6, padding: spacing.lg, paddingBottom: spacing.sm },
  title: { fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold },
  body: { fontSize: 16, lineHeight: 23 },
  dots: { flexDirection: 'row', justifyContent: 'center', gap: 6, paddingVertical: spacing.sm },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: colors.borderStrong },
  foot: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    padding: spacing.md,
    paddingTop: 4,
  },
  back: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 6, paddingHorizontal: spacing.md },
  next: {
    minWidth: 120,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: spacing.lg,
    borderRadius: radii.pill,
  },
  nextText: { color: colors.textOnBrand, fontSize: 16, lineHeight: 22, fontWeight: fontWeight.bold },
});
