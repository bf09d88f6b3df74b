import { Platform, type ViewStyle } from 'react-native';

/** Last in a control's style list while it is held; never on a disabled one. */
export const pressed: ViewStyle = { opacity: 0.84, transform: [{ scale: 0.94 }] };

/** While the pointer is over a selection tile that is neither active nor disabled. */
export const hovered: ViewStyle = { transform: [{ scale: 1.035 }] };

/** The place for animation settings that all interactive styles share. */
export const motion: ViewStyle = {};

/** For `useNativeDriver`: a browser has no animation thread of its own, and complains when asked for it. */
export const hasNativeDriver = Platform.OS !== 'web';
