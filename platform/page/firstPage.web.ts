import { useNavigationContainerRef } from 'expo-router';
import { useEffect } from 'react';
import { onNextFrame } from '@/platform/app/background';

/**
 * Back to a page that was opened by its address finds it as it was left. The router notes that page before it is drawn, and
 * would draw another one in its place. With each change it notes the page anew: so it is told of one once the page stands.
 * For the innermost stack, since the page of one that has yet to come would be lost.
 */
export function useFirstPage(): void {
  const navigation = useNavigationContainerRef();
  useEffect(
    () =>
      onNextFrame(() => {
        const state = navigation.getRootState();
        if (state) navigation.resetRoot({ ...state });
      }),
    [navigation],
  );
}
