import { useIsFocused, useLocalSearchParams, usePathname } from 'expo-router';
import { useState } from 'react';

/** The path of the screen that asks: screens under others in the stack keep their own. */
export function useScreenPath(): string {
  const current = usePathname();
  const isFocused = useIsFocused();
  const [own, setOwn] = useState(current);
  if (isFocused && own !== current) setOwn(current);
  return isFocused ? current : own;
}

/** Answers the screen's path with what it was asked to show: two links of a menu may lead to one path. */
export function useScreenRoute(): string {
  const path = useScreenPath();
  const query = Object.entries(useLocalSearchParams()).map(([name, value]) => `${name}=${value}`);
  return query.length > 0 ? `${path}?${query.join('&')}` : path;
}
