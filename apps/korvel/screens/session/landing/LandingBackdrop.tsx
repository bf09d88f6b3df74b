/*
 * Paints the moving background of the landing page: two corner waves, a ribbon between them, grids
 * of dots, and a separate glow for the logo. One looping value between 0 and 1 drives each moving
 * part; Drifting and LogoGlow translate it into position, size or opacity. Everything is sized
 * from the width and height that the caller passes in, and a short page gets fewer and differently
 * proportioned shapes. All of it is hidden from screen readers and lets touches through.
 */
import { type ReactNode, useEffect, useId, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import Svg, { Circle, Defs, LinearGradient, Path, Stop } from 'react-native-svg';
import { timing } from '@/ui/animate';
import { useDevicePerformanceProfile } from '@/ui/runtime/devicePerformance';
import { useReducedMotion } from '@/ui/useReducedMotion';

interface Drift {
  /** Points down. */
  y: number;
  /**
   * The size at the far end of the movement; it starts at 1, so a scale of 1 means no change of
   * size.
   */
  scale: number;
  /**
   * The way there only. The way back takes as long, so 4200 makes a full cycle of 8.4 seconds.
   */
  halfCycleMs: number;
}

const sine = Easing.inOut(Easing.sin);

/** Stands still for whoever wants no movement, and on a device that has better things to do. */
function useLoop(halfCycleMs: number): Animated.Value {
  // Created once and kept across renders; a new value each time would throw the movement back to
  // its start.
  const [progress] = useState(() => new Animated.Value(0));
  const isSlowDevice = useDevicePerformanceProfile().tier === 'smooth';
  const isStill = useReducedMotion() || isSlowDevice;
  useEffect(() => {
    if (isStill) return;
    const half = (toValue: number) => timing(progress, { toValue, duration: halfCycleMs, easing: sine });
    // Goes from 0 to 1 and back, so each round ends where the next begins and no jump shows.
    const loop = Animated.loop(Animated.sequence([half(1), half(0)]));
    loop.start();
    return () => loop.stop();
  }, [progress, halfCycleMs, isStill]);
  // If the loop never starts, this stays at 0, and whatever depends on it rests at its starting
  // position and size.
  return progress;
}

function Drifting({ y, scale, halfCycleMs, children }: Drift & { children: ReactNode }) {
  const progress = useLoop(halfCycleMs);
  // Maps the progress onto a range: with y = 14 the part has moved down by 7 points at progress
  // 0.5.
  const move = (from: number, to: number) =>
    progress.interpolate({ inputRange: [0, 1], outputRange: [from, to] });
  return (
    <Animated.View style={{ transform: [{ translateY: move(0, y) }, { scale: move(1, scale) }] }}>
      {children}
    </Animated.View>
  );
}

interface WaveProps {
  path: string;
  width: number;
  height: number;
  color: string;
  /** The opacity where the colour is strongest, and where it has faded. */
  opacity: readonly [from: number, to: number];
}

function Wave({ path, width, height, color, opacity: [from, to] }: WaveProps) {
  // Two pages that lie on each other both have waves, and a browser finds a colour by its name in the whole page.
  const id = useId();
  // The paths are drawn on a 400 by 300 field. Without a kept aspect ratio, the field is stretched
  // to fill whatever width and height are given.
  return (
    <Svg width={width} height={height} viewBox="0 0 400 300" preserveAspectRatio="none">
      <Defs>
        <LinearGradient id={id} x1="0" y1="0" x2="1" y2="1">
          <Stop offset="0" stopColor={color} stopOpacity={from} />
          <Stop offset="1" stopColor={color} stopOpacity={to} />
        </LinearGradient>
      </Defs>
      <Path d={path} fill={`url(#${id})`} />
    </Svg>
  );
}

export function DotGrid({
  rows = 5,
  cols = 6,
  color = 'rgba(0,166,126,0.35)',
  gap = 10,
}: {
  rows?: number;
  cols?: number;
  color?: string;
  gap?: number;
}) {
  // Counts row by row. With 6 columns and a gap of 10, index 7 is the second dot of the second
  // row, at x = 14 and y = 14.
  const dots = Array.from({ length: rows * cols }, (_, index) => ({
    x: (index % cols) * gap + 4,
    y: Math.floor(index / cols) * gap + 4,
  }));
  // The 4 points of margin on each side leave room for the radius of 1.6. Six columns with a gap
  // of 10 make a width of 58.
  return (
    <Svg width={(cols - 1) * gap + 8} height={(rows - 1) * gap + 8}>
      {dots.map(({ x, y }) => (
        <Circle key={`${x}-${y}`} cx={x} cy={y} r={1.6} fill={color} />
      ))}
    </Svg>
  );
}

/**
 * Each path is closed and meant for the field of Wave, so new shapes have to use the same
 * coordinates.
 */
const corner = 'M0 0H388C404 66 360 118 286 132C206 147 190 196 128 238C84 268 32 262 0 244Z';
const farCorner = 'M400 300H26C-6 240 30 190 104 176C180 162 206 112 266 70C314 36 364 36 400 58Z';
const ribbon =
  'M0 118C76 52 146 58 214 104C280 149 336 142 400 84V190C338 240 274 244 204 206C138 170 70 176 0 234Z';

/** Lies behind everything, and out of the way of every touch. */
export function LandingBackdrop({
  accent,
  width,
  height,
  short,
}: {
  /**
   * Must be #RRGGBB, because the dots append their opacity to it as two more digits.
   */
  accent: string;
  width: number;
  height: number;
  short: boolean;
}) {
  const dots = `${accent}59`;
  // Keeps the corner waves from growing without end on wide windows: at a width of 1200 the upper
  // one is 900 * 0.86 = 774 wide, at 400 it is 344.
  const reach = Math.min(width, 900);
  return (
    <View style={[StyleSheet.absoluteFill, styles.backdrop]} aria-hidden>
      <View style={styles.topLeft}>
        <Drifting y={14} scale={short ? 1.05 : 1} halfCycleMs={4200}>
          <Wave
            path={corner}
            width={reach * 0.86}
            height={short ? height * 0.72 : Math.min(height * 0.36, 360)}
            color={accent}
            opacity={[0.3, 0.05]}
          />
        </Drifting>
      </View>
      {short ? null : (
        <View style={[styles.middle, { top: height * 0.4 }]}>
          <Drifting y={9} scale={1.08} halfCycleMs={3400}>
            <Wave
              path={ribbon}
              width={width}
              height={Math.min(height * 0.34, 320)}
              color={accent}
              opacity={[0.04, 0.13]}
            />
          </Drifting>
        </View>
      )}
      <View style={styles.bottomRight}>
        <Drifting y={-10} scale={1.06} halfCycleMs={5600}>
          <Wave
            path={farCorner}
            width={reach * 0.9}
            height={short ? height * 0.7 : Math.min(height * 0.34, 340)}
            color={accent}
            opacity={[0.05, 0.3]}
          />
        </Drifting>
      </View>
      <View style={[styles.topDots, { top: Math.min(height * 0.05, 44) }]}>
        <DotGrid rows={short ? 4 : 5} cols={short ? 5 : 6} color={dots} />
      </View>
      {short ? null : (
        <View style={styles.bottomDots}>
          <DotGrid rows={4} cols={5} color={dots} />
        </View>
      )}
    </View>
  );
}

/** A white light behind the logo that breathes. */
export function LogoGlow({ short }: { short: boolean }) {
  // The same loop as the waves, so the glow also stands still for reduced motion and on slow
  // devices.
  const progress = useLoop(2600);
  const breathe = (from: number, to: number) =>
    progress.interpolate({ inputRange: [0, 1], outputRange: [from, to] });
  // The view itself is only 2 points wide; the light is its shadow. The breathing opacity
  // multiplies that of the shadow, so on a short page the light is fainter throughout.
  return (
    <View style={[StyleSheet.absoluteFill, styles.glowPlace]} aria-hidden>
      <Animated.View
        style={[
          styles.glow,
          { boxShadow: `0 0 100px 70px rgba(255,255,255,${short ? 0.55 : 0.82})` },
          { opacity: breathe(0.3, 0.55), transform: [{ scale: breathe(1, 1.12) }] },
        ]}
      />
    </View>
  );
}

/**
 * The corner waves begin 24 points outside the page and drift inwards by 14 and 10 at most, so
 * their straight edges stay out of sight. The hidden overflow cuts off the rest.
 */
const styles = StyleSheet.create({
  backdrop: { overflow: 'hidden', pointerEvents: 'none' },
  topLeft: { position: 'absolute', top: -24, left: -16 },
  middle: { position: 'absolute', left: 0 },
  bottomRight: { position: 'absolute', right: -16, bottom: -24 },
  topDots: { position: 'absolute', right: 22 },
  bottomDots: { position: 'absolute', bottom: 34, left: 20 },
  glowPlace: { alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  glow: { width: 2, height: 2, borderRadius: 1 },
});
