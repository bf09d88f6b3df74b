import type { ReactNode, Ref } from 'react';
import {
  Platform,
  Pressable,
  type PressableProps,
  type StyleProp,
  type View,
  type ViewStyle,
} from 'react-native';
import { focusRing } from './focusRing';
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
  shows,
  onKey,
  ...rest
}: TappableProps) {
  function onKeyDown(event: BrowserKeyEvent) {
    // The browser toolkit presses on Enter for every role, on Space for buttons only.
    const pressesOnSpace = event.key === ' ' && spaceRoles.has(role) && !disabled;
    if (pressesOnSpace && !event.repeat) onPress?.(event as never);
    if (pressesOnSpace || onKey?.(event.key)) event.preventDefault();
  }
  return (
    <Pressable
      {...rest}
      {...(Platform.OS === 'web' ? { onKeyDown, 'aria-describedby': shows?.nativeID } : null)}
      accessibilityValue={shows && { text: shows.text }}
      role={role}
      disabled={disabled}
      aria-disabled={disabled || undefined}
      onPress={onPress}
      style={(state) => [
        focusRing,
        style,
        !disabled && readState(state).hovered && hoveredStyle,
        !disabled && state.pressed && pressedStyle,
      ]}
    >
      {typeof children === 'function' ? (state) => children(readState(state)) : children}
    </Pressable>
  );
}

const spaceRoles: ReadonlySet<string> = new Set(['checkbox', 'option', 'radio', 'switch', 'tab']);
