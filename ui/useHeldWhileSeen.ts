import { use, useState, useSyncExternalStore } from 'react';
import { appState } from '@/platform/app/appState';
import { ScreenShownContext } from './context/screenShown';

const isInFront = () => appState.current() !== 'background';

/**
 * Answers what was known when somebody began to look at the screen. Another value is taken over while they look
 * elsewhere: what stands below something that comes or goes would move under their finger.
 */
export function useHeldWhileSeen<T>(value: T | undefined): T | undefined {
  const isShown = use(ScreenShownContext);
  const isSeen = useSyncExternalStore(appState.subscribe, isInFront) && isShown;
  const [held, setHeld] = useState(value);
  const answer = held !== undefined && isSeen ? held : value;
  if (answer !== held) setHeld(answer);
  return answer;
}
