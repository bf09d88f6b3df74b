/** Loaded when a screen first shows something that can be captured. */
export const loadViewShot = () => import('react-native-view-shot');
