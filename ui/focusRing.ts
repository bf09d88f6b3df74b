import { Platform, type TextStyle, type ViewStyle } from 'react-native';
import { colors } from './tokens';

/** The browser draws its ring for keyboard focus only; this gives it the brand's colour and some air. */
export const focusRing: ViewStyle =
  Platform.OS === 'web' ? { outlineColor: colors.brand, outlineOffset: 2, outlineWidth: 2 } : {};

/** For what fills the window or touches its neighbours, which leave a ring around it no room. */
export const innerFocusRing: ViewStyle = { ...focusRing, outlineOffset: -3 };

/** For what shows its focus in a way of its own. */
export const noFocusRing: TextStyle = Platform.OS === 'web' ? ({ outlineStyle: 'none' } as object) : {};
