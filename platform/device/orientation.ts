/*
 * Translates between the screen orientation library's values and the app's two names. Reading and
 * listening both go through nameOf, so they can't disagree.
 */
import {
  addOrientationChangeListener,
  getOrientationAsync,
  lockAsync,
  Orientation,
  OrientationLock,
  unlockAsync,
} from 'expo-screen-orientation';
import type { OrientationControl, ScreenOrientation } from './orientation.types';

export type { OrientationControl, ScreenOrientation } from './orientation.types';

function nameOf(orientation: Orientation): ScreenOrientation {
  // Portrait upside down and an unknown orientation both come out as 'portrait'.
  const isLandscape =
    orientation === Orientation.LANDSCAPE_LEFT || orientation === Orientation.LANDSCAPE_RIGHT;
  return isLandscape ? 'landscape' : 'portrait';
}

export const orientation: OrientationControl = {
  async lock(wanted) {
    // PORTRAIT_UP holds one side, while LANDSCAPE still lets the device turn between its two
    // landscape sides.
    if (wanted === 'default') await unlockAsync();
    else await lockAsync(wanted === 'portrait' ? OrientationLock.PORTRAIT_UP : OrientationLock.LANDSCAPE);
  },
  current: async () => nameOf(await getOrientationAsync()),
  subscribe(listener) {
    const subscription = addOrientationChangeListener((event) =>
      listener(nameOf(event.orientationInfo.orientation)),
    );
    return () => subscription.remove();
  },
};
