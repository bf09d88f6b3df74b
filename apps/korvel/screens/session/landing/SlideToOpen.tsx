import { LinearGradient } from 'expo-linear-gradient';
import { useEffect, useState } from 'react';
import { Animated, type GestureResponderEvent, Platform, StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { inkOf, mixColors } from '@/ui/colorMix';
import { focusRing } from '@/ui/focusRing';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { fontWeight } from '@/ui/tokens';
import { useReducedMotion } from '@/ui/useReducedMotion';
import { IconArrow } from './landingIcons';
import { createSlideMotion, slideTravel } from './slideMotion';

export interface SlideToOpenProps {
  onOpen: () => void;
  narrow: boolean;
  accent: string;
}

const LABEL = 'Open business workspace';
const HINT = 'Click, press Enter or Space, or slide the handle to continue';

/** A finger that moves less than this has tapped. */
const TAP = 8;

interface BrowserKeyEvent {
  key: string;
  repeat: boolean;
  preventDefault(): void;
}

export function SlideToOpen({ onOpen, narrow, accent }: SlideToOpenProps) {
  const [motion] = useState(createSlideMotion);
  const [trackWidth, setTrackWidth] = useState(0);
  const [touchedAt, setTouchedAt] = useState(0);
  const [wasTapped, setTapped] = useState(false);
  const thumb = narrow ? 52 : 58;
  const travel = slideTravel(trackWidth, thumb);
  const isStill = useReducedMotion();
  const say = useVisibleText();

  useEffect(() => {
    if (!isStill) motion.showHint();
    return motion.stop;
  }, [motion, isStill]);

  const open = () => motion.open(travel, onOpen);

  function onKeyDown(event: BrowserKeyEvent) {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    if (!event.repeat) open();
  }

  /** Only a screen reader clicks without a pointer; a finger or a mouse has to slide. */
  function onClick(event: { detail: number }) {
    if (event.detail === 0) open();
  }

  const shadow = (low: number, far: number) =>
    motion.offset.interpolate({ inputRange: [0, 200], outputRange: [low, far], extrapolate: 'clamp' });

  return (
    <View
      role="button"
      aria-label={say(LABEL)}
      accessibilityHint={say(HINT)}
      focusable
      tabIndex={0}
      accessibilityActions={[{ name: 'activate' }]}
      onAccessibilityAction={open}
      {...(Platform.OS === 'web' ? { onKeyDown, onClick } : null)}
      onLayout={({ nativeEvent }) => setTrackWidth(nativeEvent.layout.width)}
      onStartShouldSetResponder={() => true}
      onMoveShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={({ nativeEvent }: GestureResponderEvent) => {
        setTouchedAt(nativeEvent.pageX);
        motion.hold();
      }}
      onResponderMove={({ nativeEvent }) => motion.drag(nativeEvent.pageX - touchedAt, travel)}
      onResponderRelease={({ nativeEvent }: GestureResponderEvent) => {
        setTapped(Math.abs(nativeEvent.pageX - touchedAt) < TAP);
        motion.release(travel, onOpen);
      }}
      onResponderTerminate={motion.fallBack}
      style={[
        focusRing,
        styles.track,
        {
          height: thumb + 8,
          backgroundColor: mixColors(accent, '#FFFFFF', 0.86),
          borderColor: `${accent}2E`,
        },
      ]}
    >
      <Animated.View style={[styles.label, { paddingLeft: thumb + 8, opacity: motion.label }]}>
        <AppText
          numberOfLines={1}
          adjustsFontSizeToFit
          minimumFontScale={0.5}
          style={[styles.labelText, { color: inkOf(accent) }]}
        >
          {wasTapped ? 'Drag the arrow to the right' : 'Slide to open →'}
        </AppText>
      </Animated.View>
      <Animated.View
        style={[
          styles.shadow,
          {
            width: thumb - 8,
            backgroundColor: inkOf(accent),
            boxShadow: `0 4px 12px 2px ${inkOf(accent)}`,
            opacity: Animated.multiply(shadow(0.55, 0.85), 0.55),
            transform: [{ translateX: motion.offset }, { scaleX: shadow(0.7, 1.15) }],
          },
        ]}
      />
      <Animated.View
        style={[
          styles.thumb,
          {
            width: thumb,
            height: thumb,
            borderRadius: thumb / 2,
            transform: [{ translateX: motion.offset }, { scaleX: motion.wide }, { scaleY: motion.high }],
          },
        ]}
      >
        <LinearGradient
          colors={[mixColors(accent, '#FFFFFF', 0.12), mixColors(accent, '#06231F', 0.22)]}
          start={{ x: 0, y: 0 }}
          end={{ x: 1, y: 1 }}
          style={[styles.thumbFace, { borderRadius: thumb / 2 }]}
        >
          <IconArrow />
        </LinearGradient>
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  track: {
    alignSelf: 'stretch',
    justifyContent: 'center',
    borderRadius: 999,
    borderWidth: 1,
    overflow: 'hidden',
    userSelect: 'none',
    cursor: 'pointer',
    // Or a browser takes the slide for its own "back", and leaves the app.
    ...(Platform.OS === 'web' ? { touchAction: 'pan-y' } : null),
  },
  label: { alignItems: 'center', paddingRight: 20 },
  labelText: { fontSize: 16, fontWeight: fontWeight.semibold, letterSpacing: 0.2 },
  shadow: { position: 'absolute', left: 7, bottom: 9, height: 6, borderRadius: 3 },
  thumb: { position: 'absolute', left: 3, top: 3 },
  thumbFace: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
