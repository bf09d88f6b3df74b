import { useRef } from 'react';
import type { LayoutRectangle } from 'react-native';

/** Passes on where an element came to stand first, and none of its later moves. */
export function useFirstPlace(tell: ((place: LayoutRectangle) => void) | undefined) {
  const isTold = useRef(false);
  return (place: LayoutRectangle) => {
    if (!isTold.current) tell?.(place);
    isTold.current = true;
  };
}
