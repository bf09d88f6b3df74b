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
  children?: ReactNode | ((state: { hovered: boolean; pressed: boolean }) => ReactNode);
  style?: StyleProp<ViewStyle>;
  /** The look while held; the business app's own unless given. */
  pressedStyle?: StyleProp<ViewStyle>;
  hoveredStyle?: StyleProp<ViewStyle>;
  disabled?: boolean;
  ref?: Ref<View>;
}

interface WebKeyEvent {
  key: string;
  repeat?: boolean;
  preventDefault(): void;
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
  ...rest
}: TappableProps) {
  // The browser toolkit presses on Enter for every role, on Space for buttons only.
  const pressesOnSpace = Platform.OS === 'web' && onPress && !disabled && spaceRoles.has(role);
  const keys = pressesOnSpace
    ? {
        onKeyDown(event: WebKeyEvent) {
          if (event.key !== ' ') return;
          event.preventDefault();
          if (!event.repeat) onPress(event as never);
        },
      }
    : null;
  return (
    <Pressable
      {...rest}
      {...keys}
      role={role}
      disabled={disabled}
      aria-disabled={disabled || undefined}
      onPress={onPress}
      style={(state) => {
        const hovered = 'hovered' in state && state.hovered === true;
        return [
          focusRing,
          style,
          hovered && !disabled && hoveredStyle,
          state.pressed && !disabled && pressedStyle,
        ];
      }}
    >
      {typeof children === 'function'
        ? (state) =>
            children({ pressed: state.pressed, hovered: 'hovered' in state && state.hovered === true })
        : children}
    </Pressable>
  );
}

const spaceRoles: ReadonlySet<string> = new Set(['checkbox', 'menuitem', 'option', 'radio', 'switch', 'tab']);
