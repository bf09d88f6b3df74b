import type { OrientationControl, ScreenOrientation } from './orientation.types';

export type { OrientationControl, ScreenOrientation } from './orientation.types';

const landscape = '(orientation: landscape)';

function current(): ScreenOrientation {
  return window.matchMedia(landscape).matches ? 'landscape' : 'portrait';
}

export const orientation: OrientationControl = {
  // A browser turns with its device or window, whatever a page may want.
  lock: async () => undefined,
  current: async () => current(),
  subscribe(listener) {
    const query = window.matchMedia(landscape);
    let { innerWidth } = window;
    const tell = () => {
      // A keyboard makes a short phone's page wider than high, and turns nothing.
      if (window.innerWidth === innerWidth) return;
      ({ innerWidth } = window);
      listener(current());
    };
    query.addEventListener('change', tell);
    return () => query.removeEventListener('change', tell);
  },
};
