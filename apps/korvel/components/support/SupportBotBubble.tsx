import Trash from 'lucide-react-native/icons/trash-2';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Animated, PanResponder, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { AppText } from '@/ui/AppText';
import { spring } from '@/ui/animate';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, shadows } from '@/ui/tokens';
import { BUBBLE, HIDE_TARGET, isOverTarget, type Offset, restingPlace } from './bubblePlace';
import { SupportChat } from './SupportChat';
import { nameOfChat, SupportMark } from './SupportMark';
import { useUnreadSupport } from './useUnreadSupport';

const HOME: Offset = { x: 0, y: 0 };
const SPRING = { damping: 16, stiffness: 220, mass: 0.7 };
/** A finger that only presses moves as well. */
const SLIP = 5;
const HOLD_MS = 650;

/** On which page somebody has put it away: it comes back on the next. */
let hiddenOn = '';

export interface SupportBotBubbleProps {
  /** How far above the bottom edge it rests. */
  bottomOffset: number;
  routeKey: string;
}

/** The way to the support team, over every page of the business but the till. */
export function SupportBotBubble(props: SupportBotBubbleProps) {
  // Another page begins with the bubble where it rests, and without the chat.
  return <Bubble key={props.routeKey} {...props} />;
}

function Bubble({ bottomOffset: bottom, routeKey }: SupportBotBubbleProps) {
  const { width, height } = useWindowDimensions();
  const session = useVerifiedKorvelSession();
  const [unread, see] = useUnreadSupport(session?.userId);
  const [isOpen, setOpen] = useState(false);
  const [isHidden, setHidden] = useState(hiddenOn === routeKey);
  const [drag, setDrag] = useState<'over' | 'beside'>();
  const [place] = useState(() => new Animated.ValueXY(HOME));
  const resting = useRef(HOME);
  const wasDragged = useRef(false);
  const room = { width, height, bottom };

  useEffect(() => {
    if (hiddenOn !== routeKey) hiddenOn = '';
  }, [routeKey]);

  function hide() {
    hiddenOn = routeKey;
    setDrag(undefined);
    setOpen(false);
    setHidden(true);
  }

  function rest(at: Offset) {
    resting.current = at;
    spring(place.x, { toValue: at.x, ...SPRING }).start();
    spring(place.y, { toValue: at.y, ...SPRING }).start();
  }

  const movedTo = ({ dx, dy }: { dx: number; dy: number }): Offset => ({
    x: resting.current.x + dx,
    y: resting.current.y + dy,
  });

  function drop(at: Offset) {
    setDrag(undefined);
    // The lifted finger still counts as a press for a moment.
    setTimeout(() => {
      wasDragged.current = false;
    }, 50);
    if (isOverTarget(at, room)) hide();
    else rest(restingPlace(at, room));
  }

  const onStart = useEffectEvent(() => {
    wasDragged.current = true;
    place.stopAnimation();
    setDrag('beside');
  });
  const onMove = useEffectEvent((moved: { dx: number; dy: number }) => {
    const at = movedTo(moved);
    place.setValue(at);
    setDrag(isOverTarget(at, room) ? 'over' : 'beside');
  });
  const onDrop = useEffectEvent((moved: { dx: number; dy: number }) => drop(movedTo(moved)));
  const [responder, setResponder] = useState<ReturnType<typeof PanResponder.create>>();
  useEffect(() => {
    const hasMoved = (_: unknown, { dx, dy }: { dx: number; dy: number }) =>
      Math.abs(dx) > SLIP || Math.abs(dy) > SLIP;
    setResponder(
      PanResponder.create({
        onMoveShouldSetPanResponder: hasMoved,
        onMoveShouldSetPanResponderCapture: hasMoved,
        onPanResponderTerminationRequest: () => false,
        onPanResponderGrant: () => onStart(),
        onPanResponderMove: (_, gesture) => onMove(gesture),
        onPanResponderRelease: (_, gesture) => onDrop(gesture),
        onPanResponderTerminate: (_, gesture) => onDrop(gesture),
      }),
    );
  }, []);

  if (!session || isHidden) return null;
  return (
    <>
      {drag ? (
        <View
          style={[
            styles.target,
            { left: (width - HIDE_TARGET) / 2, bottom: bottom + 4 },
            drag === 'over' && styles.chosenTarget,
          ]}
        >
          <Trash size={26} color={drag === 'over' ? colors.textOnBrand : colors.danger} />
          <AppText style={[styles.hide, drag === 'over' && styles.chosenHide]}>Hide</AppText>
        </View>
      ) : null}
      <Animated.View
        {...responder?.panHandlers}
        style={[styles.bubble, { bottom, transform: place.getTranslateTransform() }]}
      >
        <Tappable
          aria-label={nameOfChat(unread)}
          accessibilityHint="Drag to the Hide target, or hold to hide it until you change screens."
          delayLongPress={HOLD_MS}
          onLongPress={() => {
            if (!wasDragged.current) hide();
          }}
          onPress={() => {
            if (wasDragged.current) return;
            see();
            setOpen(true);
          }}
          style={styles.press}
        >
          <SupportMark size={BUBBLE} unread={unread} />
        </Tappable>
      </Animated.View>
      <SupportChat isOpen={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}

const styles = StyleSheet.create({
  bubble: { position: 'absolute', right: 18, zIndex: 31, width: BUBBLE, height: BUBBLE },
  press: { borderRadius: BUBBLE / 2, ...shadows.card },
  target: {
    position: 'absolute',
    zIndex: 30,
    width: HIDE_TARGET,
    height: HIDE_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    borderWidth: 2,
    borderColor: colors.danger,
    borderRadius: HIDE_TARGET / 2,
    backgroundColor: colors.surface,
  },
  chosenTarget: { backgroundColor: colors.danger, transform: [{ scale: 1.08 }] },
  hide: { color: colors.danger, fontSize: 12, fontWeight: fontWeight.bold },
  chosenHide: { color: colors.textOnBrand },
});
