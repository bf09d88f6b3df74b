import { useRef, useState } from 'react';
import { type GestureResponderEvent, Platform, StyleSheet, View, type ViewStyle } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, radii, spacing } from '@/ui/tokens';
import { fieldLook } from './fieldLook';
import { boundsOf, inkOf, signatureAddress } from './signatureInk';

export interface SignatureFieldProps {
  label: string;
  /** A picture that is its own address, for papers; empty without one. A finger that has only touched the field has signed nothing. */
  value: string;
  onChange: (value: string) => void;
  error?: string;
}

/** A line to sign on, with a finger or a mouse. */
export function SignatureField({ label, value, onChange, error }: SignatureFieldProps) {
  const say = useVisibleText();
  const [stroke, setStroke] = useState('');
  /** Drawn before the first line: the dot of an "i" belongs to what comes. */
  const [dots, setDots] = useState('');
  const ink = inkOf(value) + dots;
  /** Where the field lies on the page: a finger may leave it and come back. */
  const corner = useRef({ x: 0, y: 0 });
  const placeOf = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) =>
    `${Math.round(pageX - corner.current.x)} ${Math.round(pageY - corner.current.y)}`;
  function end() {
    const drawn = `${ink}${stroke}`;
    const isSigned = drawn.includes('L');
    if (stroke && isSigned) onChange(signatureAddress(drawn));
    setDots(isSigned ? '' : drawn);
    setStroke('');
  }
  return (
    <View style={styles.column}>
      <View style={atoms.line}>
        <AppText style={[fieldLook.label, atoms.fill]}>{label}</AppText>
        {ink ? (
          <KitButton
            compact
            tone="quiet"
            label="Sign again"
            onPress={() => {
              setDots('');
              onChange('');
            }}
          />
        ) : null}
      </View>
      <View
        aria-label={say(label)}
        role="img"
        style={[styles.paper, ownTouches, !!error && fieldLook.wrong]}
        onStartShouldSetResponder={() => true}
        onResponderTerminationRequest={() => false}
        onResponderGrant={(event) => {
          const { pageX, pageY, locationX, locationY } = event.nativeEvent;
          corner.current = { x: pageX - locationX, y: pageY - locationY };
          // A dot is ink too.
          setStroke(`M${placeOf(event)}l0 1`);
        }}
        onResponderMove={(event) => {
          const next = `L${placeOf(event)}`;
          setStroke((before) => before + next);
        }}
        onResponderRelease={end}
        onResponderTerminate={end}
      >
        <View pointerEvents="none" style={styles.line} />
        <Svg pointerEvents="none" style={StyleSheet.absoluteFill} aria-hidden>
          <Path
            d={`${ink}${stroke}` || 'M0 0'}
            fill="none"
            stroke={colors.text}
            strokeWidth={2.4}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
        </Svg>
      </View>
      {error ? <AppText style={atoms.danger}>{error}</AppText> : null}
    </View>
  );
}

/** A signature that was drawn before, where the app shows a paper. */
export function SignatureInk({ value }: { value: string }) {
  const { left, top, width, height } = boundsOf(inkOf(value));
  return (
    <Svg
      aria-hidden
      width={(width * INK_HEIGHT) / height}
      height={INK_HEIGHT}
      viewBox={`${left} ${top} ${width} ${height}`}
    >
      <Path d={inkOf(value)} fill="none" stroke={colors.text} strokeWidth={2.4} strokeLinecap="round" />
    </Svg>
  );
}

const INK_HEIGHT = 44;

/** Keeps touches on the paper: in a browser a finger would scroll the page instead. */
const ownTouches = Platform.OS === 'web' ? ({ touchAction: 'none' } as unknown as ViewStyle) : null;

const styles = StyleSheet.create({
  column: { gap: 5 },
  paper: {
    height: 140,
    overflow: 'hidden',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  line: {
    position: 'absolute',
    left: spacing.xl,
    right: spacing.xl,
    bottom: 32,
    height: 1,
    backgroundColor: colors.borderStrong,
  },
});
