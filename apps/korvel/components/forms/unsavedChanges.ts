import { router, useNavigation } from 'expo-router';
import { usePreventRemove } from 'expo-router/react-navigation';
import { use, useEffect, useRef } from 'react';
import { confirm } from '@/platform/device/dialogs';
import { useBackStep } from '@/platform/page/backSteps';
import { keepsCoveredLayers } from '@/platform/page/FocusBack';
import { warnBeforePageExit } from '@/platform/page/pageExit';
import { ScreenShownContext } from '@/ui/context/screenShown';
import { useIsOnLayer } from '@/ui/ModalLayer';

interface Guard {
  isHolding: boolean;
  isShown: boolean;
  isOnLayer: boolean;
}

const guards = new Set<Guard>();

export const askToDiscard = (): Promise<boolean> =>
  confirm({
    title: 'Leave without saving?',
    message: 'What you have changed here will be lost.',
    confirmLabel: 'Leave',
    cancelLabel: 'Stay',
    destructive: true,
  });

/** Lets go of all forms when somebody logs out: nobody is asked for the sake of a form any more. */
export function discardUnsavedChanges(): void {
  for (const guard of guards) guard.isHolding = false;
}

/** Goes at once when nothing would be lost, else after the person has agreed. Absent: all that the screen holds. */
export function leaveForms(go: () => void, left: Iterable<Guard> = guards): void {
  const held = [...left].filter(({ isHolding, isShown }) => isHolding && isShown);
  if (held.length === 0) {
    go();
    return;
  }
  void askToDiscard().then((agreed) => {
    if (!agreed) return;
    for (const guard of held) guard.isHolding = false;
    go();
  });
}

/**
 * Follows a link to another page. Where that takes a layer away, what is half typed on it goes along: that is
 * asked first.
 */
export function leaveLayers(go: () => void): void {
  if (keepsCoveredLayers) go();
  else
    leaveForms(
      go,
      [...guards].filter(({ isOnLayer }) => isOnLayer),
    );
}

/** Asks before the screen is left with changes that are not saved: by the menu, the back button, or the browser. */
export function useUnsavedChanges(isChanged: boolean) {
  const navigation = useNavigation();
  const isShown = use(ScreenShownContext);
  const isOnLayer = useIsOnLayer();
  const guard = useRef<Guard>({ isHolding: false, isShown: true, isOnLayer });

  useEffect(() => {
    guard.current.isShown = isShown;
  }, [isShown]);

  useEffect(() => {
    if (!isChanged) return;
    const own = guard.current;
    own.isHolding = true;
    guards.add(own);
    const stopWarning = warnBeforePageExit();
    return () => {
      own.isHolding = false;
      guards.delete(own);
      stopWarning();
    };
  }, [isChanged]);

  // A browser has left the page before the router could ask.
  useBackStep(isChanged && isShown && !isOnLayer, () =>
    leaveForms(() => (router.canGoBack() ? router.back() : router.replace('/korvel'))),
  );

  usePreventRemove(isChanged, ({ data }) => {
    const go = () => navigation.dispatch(data.action);
    if (!guard.current.isHolding) go();
    else void askToDiscard().then((agreed) => agreed && go());
  });

  return {
    /** The page below a dialog may hold changes of its own, which stay. */
    leave: (go: () => void) => leaveForms(go, [guard.current]),
    hold: () => {
      guard.current.isHolding = true;
    },
    release: () => {
      guard.current.isHolding = false;
    },
  };
}
