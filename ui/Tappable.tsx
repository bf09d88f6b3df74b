import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';
import {
  Platform,
  Pressable,
  type PressableProps,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { nameUnderMouse } from '@/platform/page/nameUnderMouse';
import { FoundTarget, NamedByTextContext, useLookedFor } from './context/guidedWalkthrough';
import { focusRing } from './focusRing';
import { useVisibleText } from './language/useVisibleText';
import { isLateTap } from './lateTap';
import { pressed as pressedLook } from './motion';

export interface TappableProps extends Omit<PressableProps, 'children' | 'style' | 'disabled'> {
  children?: ReactNode | ((state: TappableState) => ReactNode);
  style?: StyleProp<ViewStyle>;
  /** The look while held; the business app's own unless given. */
  pressedStyle?: StyleProp<ViewStyle>;
  hoveredStyle?: StyleProp<ViewStyle>;
  disabled?: boolean;
  /** What the control shows besides its name: its text, and the `nativeID` of the element that holds it. */
  shows?: { text: string; nativeID: string };
  /** A key pressed in a browser while the control has the focus; true when it was of use. */
  onKey?: (key: string) => boolean;
  /** In a browser: the `nativeID` of a text that is read out after the control's own. */
  'aria-describedby'?: string;
  /** An icon without words: a mouse that rests on it is told its name. */
  isWordless?: boolean;
  /** False for a name that must be said as it is written. */
  translate?: boolean;
  ref?: Ref<View>;
}

interface TappableState {
  pressed: boolean;
  hovered: boolean;
}

interface BrowserKeyEvent {
  key: string;
  repeat?: boolean;
  preventDefault(): void;
}

function readState(state: { pressed: boolean }): TappableState {
  return { pressed: state.pressed, hovered: 'hovered' in state && state.hovered === true };
}

/** Every control that is pressed: press and hover looks, a focus ring, and the keys that its role promises. */
export function Tappable({
  children,
  style,
  pressedStyle = pressedLook,
  hoveredStyle,
  disabled = false,
  role = 'button',
  onPress,
  hitSlop,
  shows,
  onKey,
  accessibilityHint: hint,
  translate = true,
  isWordless = false,
  'aria-label': name,
  'aria-describedby': noteId,
  ref,
  ...rest
}: TappableProps) {
  const say = useVisibleText();
  const own = useRef<View>(null);
  useImperativeHandle(ref, () => own.current as View, []);
  const targetId = useLookedFor('button', disabled ? undefined : name);
  function onKeyDown(event: BrowserKeyEvent) {
    // The browser toolkit presses on Enter for every role, on Space for buttons only.
    const pressesOnSpace = event.key === ' ' && spaceRoles.has(role) && !disabled;
    if (pressesOnSpace && !event.repeat) onPress?.(event as never);
    if (pressesOnSpace || onKey?.(event.key)) event.preventDefault();
  }
  const describedBy = [shows?.nativeID, noteId].filter(Boolean).join(' ') || undefined;
  const spokenName = name && translate ? say(name) : name;
  const touchRoom = Platform.OS === 'web' && hitSlop ? <TouchRoom slop={hitSlop} /> : null;
  return (
    <Pressable
      {...rest}
      ref={own}
      {...(isWordless ? nameUnderMouse(spokenName) : null)}
      aria-label={spokenName}
      accessibilityHint={hint && say(hint)}
      hitSlop={hitSlop}
      {...(Platform.OS === 'web' ? { onKeyDown, 'aria-describedby': describedBy } : null)}
      accessibilityValue={shows && { text: shows.text }}
      role={role}
      disabled={disabled}
      aria-disabled={disabled || undefined}
      onPress={
        onPress &&
        ((event) => {
          if (!isLateTap(event)) onPress(event);
        })
      }
      style={(state) => [
        focusRing,
        style,
        !disabled && readState(state).hovered && hoveredStyle,
        !disabled && state.pressed && pressedStyle,
      ]}
    >
      {(state) => (
        <NamedByTextContext value={disabled ? null : own}>
          {touchRoom}
          {typeof children === 'function' ? children(readState(state)) : children}
          {targetId ? <FoundTarget id={targetId} view={own} /> : null}
        </NamedByTextContext>
      )}
    </Pressable>
  );
}

/** Marks one of several buttons as chosen: phones know chosen ones, browsers pressed ones. */
export function markChosen(chosen: boolean) {
  return { 'aria-selected': chosen, 'aria-pressed': chosen };
}

/** Marks what opens a layer: browsers have no hints, they announce what kind of thing opens. */
export const opensDialog = { 'aria-haspopup': 'dialog' };

/** Browsers take a press only where something lies: this lies around the control. */
function TouchRoom({ slop }: { slop: NonNullable<PressableProps['hitSlop']> }) {
  const {
    top = 0,
    right = 0,
    bottom = 0,
    left = 0,
  } = typeof slop === 'number' ? { top: slop, right: slop, bottom: slop, left: slop } : slop;
  return <View style={[styles.touchRoom, { top: -top, right: -right, bottom: -bottom, left: -left }]} />;
}

const styles = StyleSheet.create({ touchRoom: { position: 'absolute' } });

const spaceRoles: ReadonlySet<string> = new Set(['checkbox', 'option', 'radio', 'switch', 'tab']);
