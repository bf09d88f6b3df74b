import { type RefObject, useState } from 'react';
import type { View } from 'react-native';
import { useWindowRoom } from '@/platform/app/KeyboardRoom';
import type { Rect } from './optionMenuPlacement';

/** Measures the trigger at each opening, so that the menu can open beside it. */
export function useMenuTrigger(trigger: RefObject<View | null>) {
  const window = useWindowRoom();
  const [isOpen, setOpen] = useState(false);
  // Kept after closing: the menu fades out where it stood.
  const [triggerRect, setRect] = useState<Rect>({ x: 0, y: 0, width: 0, height: 0 });

  function openMenu() {
    trigger.current?.measureInWindow((x, y, width, height) => {
      setRect({ x, y, width, height });
      setOpen(true);
    });
  }

  return { triggerRect, window, isOpen, openMenu, closeMenu: () => setOpen(false) };
}
