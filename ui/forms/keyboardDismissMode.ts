import { Platform } from 'react-native';

/**
 * A finger that scrolls puts the keyboard away. A browser also scrolls by itself, to the field that has just got the focus:
 * it would lose it again.
 */
export const keyboardDismissMode = Platform.OS === 'web' ? 'none' : 'on-drag';
