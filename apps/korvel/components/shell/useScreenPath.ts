import { useIsFocused, usePathname } from 'expo-router';
import { useState } from 'react';

/** The path of the screen that asks: screens under others in the stack keep their own. */
export function useScreenPath(): string {
  const current = usePathname();
  const isFocused = useIsFocused();
  const [own, setOwn] = useState(current);
  if (isFocused && own !== current) setOwn(current);
  return isFocused ? current : own;
}
