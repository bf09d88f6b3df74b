import { useEffect } from 'react';
import { appState } from '@/platform/app/appState';
import { hideNavigationBar } from '@/platform/app/systemBars';

/** The system brings its navigation bar back with every return to the app. */
export function AndroidNavigationBarController() {
  useEffect(() => {
    hideNavigationBar();
    return appState.subscribe((state) => {
      if (state === 'active') hideNavigationBar();
    });
  }, []);
  return null;
}
