import { useEffect, useState } from 'react';
import { onSoftKeyboard } from '@/platform/app/softKeyboard';

/** Whether the keyboard takes its part of the screen. */
export function useKeyboardShown(): boolean {
  const [shown, setShown] = useState(false);
  useEffect(() => onSoftKeyboard(setShown), []);
  return shown;
}
