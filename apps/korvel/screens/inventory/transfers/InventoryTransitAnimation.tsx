import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { Animated, Easing, Modal, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useLayerStep } from '@/platform/page/backSteps';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { hasNativeDriver } from '@/ui/motion';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, shadows, spacing } from '@/ui/tokens';
import { useReducedMotion } from '@/ui/useReducedMotion';
import { type Curves, supplyAnimation, transitCurves } from './transitCurves';
import {
  CargoBoxSvg,
  CloudsSvg,
  DeliveryBackdropSvg,
  DeliveryCartSvg,
  HeadlightBeamSvg,
  InventoryShelfSvg,
  PackingBoxFrontSvg,
  PackingBoxSvg,
  SmokePuffsSvg,
  StoreGlassSvg,
  type Supply,
  SupplySvg,
  type TransitMode,
  TruckSvg,
} from './transitDrawings';

const DURATION_MS = 12_000;
/** The time for those who want no motion: long enough to read the card. */
const STILL_MS = 2500;

const words = {
  send: {
    eyebrow: 'BOXING INVENTORY',
    title: 'Packing supplies for dispatch',
    hint: 'Stock stays out of the receiving inventory until actual receipt is confirmed.',
  },
  receive: {
    eyebrow: 'RECEIVING INVENTORY',
    title: 'Unboxing received supplies',
    hint: 'Accepted quantities are now available in this branch inventory.',
  },
} as const;

const supplies: readonly Supply[] = ['bottle', 'bag', 'carton'];

interface PartProps {
  progress: Animated.Value;
  curves: Curves;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

function Part({ progress, curves, style, children }: PartProps) {
  const follow = (name: keyof Curves, otherwise: number) => {
    const { at, is } = curves[name] ?? { at: [0, 1], is: [otherwise, otherwise] };
    return progress.interpolate({ inputRange: [...at], outputRange: [...is] });
  };
  return (
    <Animated.View
      style={[
        styles.part,
        style,
        {
          opacity: follow('opacity', 1),
          transform: [
            { translateX: follow('translateX', 0) },
            { translateY: follow('translateY', 0) },
            { scale: follow('scale', 1) },
          ],
        },
      ]}
    >
      {children}
    </Animated.View>
  );
}

export interface InventoryTransitAnimationProps {
  mode: TransitMode;
  /** "Makati → Cebu" */
  route: string;
  onFinished: () => void;
}

/** Goods on their way: packed and driven off, or brought and put on the shelf. A tap ends it. */
export function InventoryTransitAnimation({ mode, route, onFinished }: InventoryTransitAnimationProps) {
  const [progress] = useState(() => new Animated.Value(0));
  const isStill = useReducedMotion();
  const finish = useEffectEvent(onFinished);

  useEffect(() => {
    if (isStill) {
      // Everything is where it belongs: the box on the truck, or the goods on the shelf.
      progress.setValue(mode === 'send' ? 0.57 : 1);
      const timer = setTimeout(() => finish(), STILL_MS);
      return () => clearTimeout(timer);
    }
    progress.setValue(0);
    const run = Animated.timing(progress, {
      toValue: 1,
      duration: DURATION_MS,
      easing: Easing.inOut(Easing.cubic),
      useNativeDriver: hasNativeDriver,
    });
    run.start(({ finished }) => finished && finish());
    return () => run.stop();
  }, [mode, isStill, progress]);

  useLayerStep(true, onFinished);
  const [source = '', target = ''] = route.split('→').map((name) => name.trim());
  const curves = transitCurves[mode];
  const { eyebrow, title, hint } = words[mode];
  const part = { progress };
  return (
    <Modal visible transparent animationType="fade" statusBarTranslucent onRequestClose={onFinished}>
      <Tappable aria-label="Continue" onPress={onFinished} pressedStyle={null} style={styles.stage}>
        <View style={styles.card}>
          <AppText style={styles.eyebrow}>{eyebrow}</AppText>
          <AppText role="heading" style={styles.title}>
            {title}
          </AppText>
          <AppText translate={false} muted numberOfLines={2} style={atoms.centered}>
            {route}
          </AppText>
          <View style={styles.status}>
            <Part {...part} curves={curves.inTransit}>
              <AppText style={styles.pill}>In Transit</AppText>
            </Part>
            {mode === 'receive' ? (
              <Part {...part} curves={curves.delivered}>
                <AppText style={[styles.pill, styles.done]}>DELIVERED</AppText>
              </Part>
            ) : null}
          </View>
          <View aria-hidden style={styles.scene}>
            <View style={StyleSheet.absoluteFill}>
              <DeliveryBackdropSvg mode={mode} sourceBranchName={source} targetBranchName={target} />
            </View>
            <Part {...part} curves={curves.clouds} style={styles.clouds}>
              <CloudsSvg />
            </Part>
            <Part {...part} curves={curves.shelf} style={styles.shelf}>
              <InventoryShelfSvg />
            </Part>
            {mode === 'receive' ? (
              <View style={[styles.part, styles.glass]}>
                <StoreGlassSvg />
              </View>
            ) : null}
            <Part {...part} curves={curves.truck} style={styles.truck}>
              <TruckSvg />
              <Part {...part} curves={curves.cargo} style={styles.cargo}>
                <CargoBoxSvg />
              </Part>
              <Part {...part} curves={curves.beam} style={styles.beam}>
                <HeadlightBeamSvg />
              </Part>
              <Part {...part} curves={curves.smoke} style={styles.smoke}>
                <SmokePuffsSvg />
              </Part>
            </Part>
            <Part {...part} curves={curves.box} style={styles.box}>
              <Part {...part} curves={curves.openBox}>
                <PackingBoxSvg open received={mode === 'receive'} />
              </Part>
              <Part {...part} curves={curves.closedBox}>
                <PackingBoxSvg received={mode === 'receive'} />
              </Part>
            </Part>
            {supplies.map((kind, index) => (
              <Part
                key={kind}
                {...part}
                curves={supplyAnimation(index, mode)}
                style={{ left: 60 + index * 24, top: mode === 'send' ? 58 : 40 }}
              >
                <SupplySvg kind={kind} />
              </Part>
            ))}
            <Part {...part} curves={curves.box} style={styles.box}>
              <PackingBoxFrontSvg />
            </Part>
            <Part {...part} curves={curves.cart} style={styles.cart}>
              <DeliveryCartSvg />
            </Part>
          </View>
          <View aria-hidden style={styles.timeline}>
            <View style={styles.dot} />
            <View style={styles.way} />
            <View style={styles.dot} />
            <View style={styles.way} />
            <View style={[styles.dot, styles.lastDot]} />
          </View>
          <AppText muted style={atoms.centered}>
            {hint}
          </AppText>
        </View>
      </Tappable>
    </Modal>
  );
}

const styles = StyleSheet.create({
  stage: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: spacing.lg,
    backgroundColor: 'rgba(9, 26, 24, 0.46)',
  },
  card: {
    width: '100%',
    maxWidth: 380,
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.lg,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
    ...shadows.card,
  },
  eyebrow: { color: colors.brand, fontSize: fontSize.caption, fontWeight: fontWeight.bold, letterSpacing: 1 },
  title: { fontSize: fontSize.title, fontWeight: fontWeight.bold, textAlign: 'center' },
  status: { width: 120, height: 26, alignItems: 'center' },
  pill: {
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: radii.pill,
    color: '#7C3AED',
    backgroundColor: '#F5F3FF',
    fontSize: fontSize.caption,
    fontWeight: fontWeight.bold,
    overflow: 'hidden',
  },
  done: { color: '#15803D', backgroundColor: '#ECFDF3' },
  scene: { width: 340, maxWidth: '100%', height: 200, borderRadius: radii.md, overflow: 'hidden' },
  part: { position: 'absolute' },
  clouds: { left: -20, top: 2 },
  shelf: { right: 4, top: 56 },
  glass: { right: 2, top: 70 },
  truck: { left: 40, bottom: 18 },
  cargo: { left: 18, top: 18 },
  beam: { left: 106, top: 22 },
  smoke: { left: -38, top: 30 },
  box: { left: 46, bottom: 20, width: 102, height: 78 },
  cart: { left: 58, bottom: 10 },
  timeline: { flexDirection: 'row', alignItems: 'center', paddingVertical: spacing.xs },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: colors.borderStrong },
  lastDot: { backgroundColor: colors.brand },
  way: { width: 56, height: 2, backgroundColor: colors.borderStrong },
});
