/*
 * Draws the dark over the page with a hole at the lit control, and the card that explains it. The
 * step comes from the stage context and the control from the registered targets; its measured
 * place comes from litRect. Several spotlights can be mounted, one on the page and one in each
 * open layer, and only the one on top draws. LitStep needs two measurements before it can cut the
 * hole, the control's and its own, and until both are there it blocks the whole area without a
 * card.
 */
import Pointer from 'lucide-react-native/icons/pointer';
import {
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { type LayoutRectangle, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import Svg, { Path } from 'react-native-svg';
import { useBackStep } from '@/platform/page/backSteps';
import { bringIntoSight } from '@/platform/page/bringIntoSight';
import { focusInside } from '@/platform/page/focusInside';
import { fillText } from '@/platform/values/filledText';
import { withoutValues } from '@/platform/values/inBoth';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { findTarget, guidedTargets } from '@/ui/context/guidedTargets';
import type { SpotlightProps } from '@/ui/context/spotlight';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { useStepBack } from '@/ui/ModalLayer';
import { colors, fontWeight, radii, shadows, spacing } from '@/ui/tokens';
import { litRect } from './litRect';
import { type ShownStep, type WalkthroughStage, WalkthroughStageContext } from './shownStep';

/**
 * The hint text in StepCard carries this id, and both calls to focusInside pass it on; they have
 * to stay the same.
 */
const HINT_ID = 'walkthrough-hint';
/** The room between the control and the dark. */
const ROOM = 6;
/**
 * Used for the hole and for the ring around it, so that their curves match.
 */
const CORNER = 16;
const MARGIN = 12;
/** The height of the card until it is measured. */
const USUAL_CARD = 190;
/**
 * How often the lit control is brought back into sight while its step lasts.
 */
const FOLLOWED_MS = 300;

/** The dark with a hole in it, and the card that says what the hole is for. */
export default function Spotlight({ layer }: SpotlightProps) {
  const stage = useContext(WalkthroughStageContext);
  // Redraws when a control or a layer comes or goes, as either can change what is found and who is
  // on top.
  const targets = useSyncExternalStore(guidedTargets.subscribe, guidedTargets.now);
  // A layer registers itself for as long as it is mounted. The page's own spotlight has no layer
  // and registers nothing.
  useEffect(() => (layer ? guidedTargets.addLayer(layer) : undefined), [layer]);
  // With no layers open, at(-1) is undefined, which equals the missing layer of the page's
  // spotlight. With two open, only the second one's spotlight matches.
  const isOnTop = targets.layers.at(-1) === layer;
  const step = stage?.step;
  if (!step || !isOnTop) return null;
  if (step.state === 'lit') {
    // A question lies over the page: it has to be answered first.
    const target = findTarget(targets, step.target);
    // The key mounts LitStep anew for each target, so focus moves to the new control and the
    // card's height starts again from the estimate.
    return target ? <LitStep key={step.target} stage={stage} step={step} view={target.view} /> : null;
  }
  // Nothing to see, but it lies over the page, so a press doesn't reach what is below while the
  // step is waiting.
  if (step.state === 'waiting') return <View style={StyleSheet.absoluteFill} />;
  // In the remaining state the card stands free near the bottom with no dark, and the page stays
  // usable. Layers leave this to the page's spotlight.
  return layer ? null : (
    <View style={[styles.stage, styles.free]}>
      <StepCard stage={stage} step={step} />
    </View>
  );
}

/**
 * view is the ref and not the view itself: its current may be null at one moment and filled at the
 * next, so it is read at the time of use.
 */
interface LitStepProps {
  stage: WalkthroughStage;
  step: ShownStep;
  view: { readonly current: View | null };
}

function LitStep({ stage, step, view }: LitStepProps) {
  const rect = useSyncExternalStore(litRect.subscribe, litRect.now);
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const place = useRef<View>(null);
  // This area's place in the window. The control is measured in window coordinates too, and the
  // difference of the two gives the hole.
  const [own, setOwn] = useState<LayoutRectangle>();
  const [cardHeight, setCardHeight] = useState(USUAL_CARD);
  // Going back pauses the walkthrough instead of leaving the page under it.
  useBackStep(true, stage.pause);
  useStepBack(stage.pause);

  // The smaller of the two heights counts: with an area of 800 and a window cut to 500, the card
  // is placed within 500.
  const bottom = Math.min(own?.height ?? window.height, window.height);
  const lead = useEffectEvent(() =>
    view.current && !step.isToRead ? focusInside(view.current, HINT_ID) : undefined,
  );
  // Runs once for each target. Steps that are only read are left out, because there the Next
  // button takes the focus.
  useEffect(() => lead(), []);
  // The keyboard may have taken its place, or what has just loaded above it.
  const isPlaced = rect?.id === step.target;
  // The arguments aren't used. They name the values whose change has to run the effect below
  // again.
  const follow = useEffectEvent((..._place: unknown[]) => view.current && bringIntoSight(view.current));
  // A row of tabs that is still being laid out may scroll back before anybody has measured it.
  useEffect(() => {
    // The rect may still be that of the step before; scrolling waits for the right one.
    if (!isPlaced) return;
    follow(rect.x, rect.y, bottom);
    // Goes on for as long as the step is shown, not just until the first success. The cleanup ends
    // it when the place changes or the step goes.
    const timer = setInterval(follow, FOLLOWED_MS);
    return () => clearInterval(timer);
  }, [isPlaced, rect?.x, rect?.y, bottom]);

  // Turned into this area's coordinates, widened by ROOM and kept inside the edges. A control at
  // 20, 100 of 80 by 40, in an area at 0, 0, gives left 14, top 94, right 106 and bottom 146. At x
  // 2 the left would be -4 and becomes 0.
  const hole = rect?.id === step.target &&
    own && {
      left: Math.max(0, rect.x - own.x - ROOM),
      top: Math.max(0, rect.y - own.y - ROOM),
      right: Math.min(own.width, rect.x - own.x + rect.width + ROOM),
      bottom: Math.min(own.height, rect.y - own.y + rect.height + ROOM),
    };
  // The safe area at the top is taken off, since the card may not lie under it.
  const roomAbove = hole ? hole.top - insets.top - MARGIN : 0;
  const roomBelow = hole ? bottom - hole.bottom - MARGIN : 0;
  // Compares the hole's middle with half the height, without the halving: 94 + 146 = 240 is less
  // than 800, so that hole is high.
  const isLow = hole ? hole.top + hole.bottom > bottom : false;
  const needed = cardHeight + MARGIN;
  // The card goes to the side away from the control if it fits there, else to the side with more
  // room. With a height of 800, a top inset of 40 and a hole from 600 to 660, 548 are free above
  // and 202 needed, so it goes above.
  const isCardAbove = isLow
    ? roomAbove >= needed || roomAbove > roomBelow
    : roomBelow < needed && roomAbove > roomBelow;
  // The card keeps to the edge of the screen rather than to the hole. Below, with a bottom inset
  // of 34, its top is 800 - 190 - 34 = 576.
  const cardTop = isCardAbove ? insets.top + MARGIN : bottom - cardHeight - Math.max(MARGIN, insets.bottom);

  // Four blinds around the hole take the touches and leave the hole itself open, so the real
  // control can be pressed. A fifth closes it for steps that are only read. The drawing and the
  // ring let touches through, and the card comes last so that its buttons lie above the blinds.
  return (
    <View
      pointerEvents="box-none"
      style={styles.stage}
      ref={place}
      onLayout={() =>
        place.current?.measureInWindow((x, y, width, height) => setOwn({ x, y, width, height }))
      }
    >
      {hole && own ? (
        <>
          <Svg width={own.width} height={own.height} pointerEvents="none" style={StyleSheet.absoluteFill}>
            <Path
              d={`M0 0H${own.width}V${own.height}H0Z${roundedHole(hole)}`}
              fillRule="evenodd"
              fill={step.showsPage ? DIM : DARK}
            />
          </Svg>
          <View
            pointerEvents="none"
            testID="lit-control"
            style={[
              styles.ring,
              {
                left: hole.left,
                top: hole.top,
                width: hole.right - hole.left,
                height: hole.bottom - hole.top,
              },
            ]}
          />
          <Blind style={{ top: 0, left: 0, right: 0, height: hole.top }} />
          <Blind style={{ top: hole.bottom, left: 0, right: 0, bottom: 0 }} />
          <Blind style={{ top: hole.top, left: 0, width: hole.left, height: hole.bottom - hole.top }} />
          <Blind style={{ top: hole.top, left: hole.right, right: 0, height: hole.bottom - hole.top }} />
          {step.isToRead ? (
            <Blind
              style={{
                top: hole.top,
                left: hole.left,
                width: hole.right - hole.left,
                height: hole.bottom - hole.top,
              }}
            />
          ) : null}
        </>
      ) : (
        <Blind style={StyleSheet.absoluteFill} />
      )}
      {hole ? (
        <View
          pointerEvents="box-none"
          style={[styles.place, { top: cardTop }]}
          onLayout={({ nativeEvent }) => setCardHeight(nativeEvent.layout.height)}
        >
          <StepCard stage={stage} step={step} />
        </View>
      ) : null}
    </View>
  );
}

/**
 * The same colour twice: the weaker one is for steps in which the page itself is to be seen.
 */
const DARK = 'rgba(9, 26, 24, 0.66)';
const DIM = 'rgba(9, 26, 24, 0.24)';

/**
 * Returns a closed path that is put behind the outer rectangle's. The evenodd rule then leaves
 * this part unfilled.
 */
function roundedHole({
  left,
  top,
  right,
  bottom,
}: {
  left: number;
  top: number;
  right: number;
  bottom: number;
}) {
  // Never more than half a side, or the straight parts would run backwards. A hole 20 high gets a
  // radius of 10, and its sides become half circles.
  const r = Math.min(CORNER, (right - left) / 2, (bottom - top) / 2);
  const corner = (x: number, y: number) => `a${r} ${r} 0 0 1 ${x} ${y}`;
  // Starts just after the top left corner and goes round clockwise. For the hole 14, 94, 106, 146
  // the radius is 16: from 30 along the top to 90, down to 130, back to 30 and up to 110.
  return `M${left + r} ${top}H${right - r}${corner(r, r)}V${bottom - r}${corner(-r, r)}H${left + r}${corner(-r, -r)}V${top + r}${corner(r, -r)}Z`;
}

/** Takes every touch. */
const Blind = ({ style }: { style: object }) => (
  <View onStartShouldSetResponder={() => true} style={[styles.blind, style]} />
);

/** Leads on from what is only read. */
function NextButton({ onPress }: { onPress: () => void }) {
  const button = useRef<View>(null);
  // The button is mounted only on steps to be read, so its mounting is the moment to take the
  // focus.
  useEffect(() => (button.current ? focusInside(button.current, HINT_ID) : undefined), []);
  return <KitButton ref={button} compact label="Next" onPress={onPress} />;
}

function StepCard({ stage, step }: { stage: WalkthroughStage; step: ShownStep }): ReactNode {
  // Texts put together here are translated before they reach AppText, which is why those carry
  // translate={false}. The hint goes in as it is and is left to AppText.
  const say = useVisibleText();
  const { text, at, of } = step;
  // A control with a value in its name goes by the rest of it: "Charge".
  const title = withoutValues(say(step.title));
  return (
    <View ref={stage.card} role="status" aria-live="polite" style={styles.card}>
      <View style={styles.progress}>
        <AppText translate={false} style={styles.count}>
          {say(fillText('{at} of {count}', { at, count: of }))}
        </AppText>
        <View aria-hidden style={styles.dots}>
          {Array.from({ length: of }, (_, index) => index + 1).map((dot) => (
            <View key={dot} style={[styles.dot, dot <= at && styles.seen, dot === at && styles.current]} />
          ))}
        </View>
      </View>
      <AppText role="heading" translate={false} style={styles.title}>
        {title}
      </AppText>
      <AppText nativeID={HINT_ID} style={styles.text}>
        {text}
      </AppText>
      <View style={styles.foot}>
        {step.isToRead ? (
          <View style={atoms.fill} />
        ) : (
          <>
            <Pointer size={22} color={colors.brand} />
            <AppText translate={step.todo !== undefined} style={styles.todo}>
              {step.todo ??
                say(fillText(step.control === 'tile' ? 'Tap {name}' : 'Tap “{name}”', { name: title }))}
            </AppText>
          </>
        )}
        <KitButton compact tone="secondary" label="Stop for now" onPress={stage.pause} />
        {step.isToRead ? <NextButton onPress={step.onUse} /> : null}
      </View>
    </View>
  );
}

/**
 * With many steps the dots shrink to fit the row, but the current one doesn't, so it stays easy to
 * find. The stage lies above the page by its zIndex.
 */
const styles = StyleSheet.create({
  stage: { ...StyleSheet.absoluteFill, zIndex: 100 },
  // Above the bar at the bottom, which may lead on.
  free: { top: 'auto', bottom: 64, padding: MARGIN, alignItems: 'center' },
  blind: { position: 'absolute' },
  ring: { position: 'absolute', borderWidth: 3, borderColor: colors.brand, borderRadius: CORNER },
  place: { position: 'absolute', left: MARGIN, right: MARGIN, alignItems: 'center' },
  card: {
    ...shadows.drawer,
    width: '100%',
    maxWidth: 440,
    gap: 6,
    paddingHorizontal: 18,
    paddingVertical: 14,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
  },
  progress: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: spacing.md },
  count: { color: colors.brandDark, fontSize: 13, lineHeight: 18, fontWeight: fontWeight.bold },
  dots: { flexShrink: 1, flexDirection: 'row', gap: 4, overflow: 'hidden' },
  dot: { flexShrink: 1, width: 8, height: 6, borderRadius: 3, backgroundColor: colors.accentSoft },
  seen: { backgroundColor: colors.brand },
  current: { width: 18, flexShrink: 0 },
  title: { fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold },
  text: { fontSize: 16, lineHeight: 23 },
  foot: { ...atoms.line, gap: spacing.sm, marginTop: 4 },
  todo: { flex: 1, color: colors.brandDark, fontSize: 15, lineHeight: 20, fontWeight: fontWeight.bold },
});
