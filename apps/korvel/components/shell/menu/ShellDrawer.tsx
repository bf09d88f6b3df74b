import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Animated, Easing, Pressable, StyleSheet, View } from 'react-native';
import { FocusTrap } from '@/platform/page/FocusTrap';
import { timing } from '@/ui/animate';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { shadows } from '@/ui/tokens';

export interface ShellDrawerProps {
  open: boolean;
  onClose: () => void;
  children: ReactNode;
}

const drawerWidth = 300;

function along(inputRange: number[], outputRange: number[]): Animated.InterpolationConfigType {
  return { inputRange, outputRange, extrapolate: 'clamp' };
}

/** From closed to open; a closed drawer lies outside the window with its shadow. */
const slide = along([0, 1], [-310, 0]);
const scrim = along([0, 0.3], [0, 1]);
const bounce = along([0, 0.76, 0.9, 1], [-8, 0, 12, 0]);

function useDrawerProgress(open: boolean) {
  const progress = useRef(new Animated.Value(0)).current;
  const [drawn, setDrawn] = useState(open);
  if (open && !drawn) setDrawn(true);
  useEffect(() => {
    const sliding = timing(progress, {
      toValue: open ? 1 : 0,
      duration: open ? 240 : 170,
      easing: open ? Easing.out(Easing.cubic) : Easing.in(Easing.quad),
    });
    sliding.start(({ finished }) => {
      if (finished && !open) setDrawn(false);
    });
    return () => sliding.stop();
  }, [open, progress]);
  return { progress, drawn };
}

/** Slides in over the screen and keeps the keyboard's focus until it is closed. */
export function ShellDrawer({ open, onClose, children }: ShellDrawerProps) {
  const { progress, drawn } = useDrawerProgress(open);
  const say = useVisibleText();

  if (!drawn) return null;
  return (
    <View style={styles.layer} pointerEvents={open ? 'auto' : 'none'}>
      <FocusTrap active={open} onEscape={onClose} style={atoms.grow}>
        <Animated.View style={[styles.drawer, { transform: [{ translateX: progress.interpolate(slide) }] }]}>
          <Animated.View
            pointerEvents="none"
            style={[styles.bounceEdge, { transform: [{ translateX: progress.interpolate(bounce) }] }]}
          />
          {children}
        </Animated.View>
        <Animated.View style={[styles.scrim, { opacity: progress.interpolate(scrim) }]}>
          <Pressable
            role="button"
            aria-label={say('Close menu')}
            onPress={onClose}
            style={StyleSheet.absoluteFill}
          />
        </Animated.View>
      </FocusTrap>
    </View>
  );
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, zIndex: 40, overflow: 'hidden' },
  drawer: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: 0,
    zIndex: 1,
    width: drawerWidth,
    maxWidth: '86%',
    ...shadows.drawer,
  },
  bounceEdge: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    right: 0,
    width: 24,
    borderTopRightRadius: 18,
    borderBottomRightRadius: 18,
    backgroundColor: '#142440',
  },
  scrim: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    backgroundColor: 'rgba(7, 19, 32, 0.5)',
  },
});
