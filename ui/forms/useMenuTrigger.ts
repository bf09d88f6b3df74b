import { useRef, useState } from 'react';
import { useWindowDimensions, type View } from 'react-native';
import type { Rect } from './optionMenuPlacement';

/** Measures the trigger at each opening, so that the menu can open beside it. */
export function useMenuTrigger() {
  const ref = useRef<View>(null);
  const window = useWindowDimensions();
  const [isOpen, setOpen] = useState(false);
  // Kept after closing: the menu fades out where it stood.
  const [rect, setRect] = useState<Rect>({ x: 0, y: 0, width: 0, height: 0 });
  return {
    ref,
    window,
    isOpen,
    rect,
    open() {
      ref.current?.measureInWindow((x, y, width, height) => {
        setRect({ x, y, width, height });
        setOpen(true);
      });
    },
    close() {
      setOpen(false);
    },
  };
}
