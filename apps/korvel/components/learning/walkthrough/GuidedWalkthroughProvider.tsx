/*
 * Starts, pauses and ends walkthroughs, and keeps the app's pages in step with them. What runs is
 * kept in the saved store, not in local state: begin and leave write it, the subscription brings
 * it back, and the runner is mounted or removed by it. The runner reports its present step through
 * onShow; from there it goes by context to the spotlight that draws it and to the watcher that
 * notices when the lit control is used. Tasks run in a practice shop and the tour in the user's
 * own, so starting and leaving take different ways.
 */
import { lazy, type ReactNode, Suspense, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { discardUnsavedChanges } from '@/apps/korvel/components/forms/unsavedChanges';
import { usePracticeShop } from '@/apps/korvel/components/learning/usePracticeShop';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { getMenuTiles, hasScreen } from '@/apps/korvel/services/dashboard/menuTiles';
import {
  FIRST_SALE,
  type SavedWalkthroughs,
  savedWalkthroughs,
  TOUR,
} from '@/apps/korvel/services/learning/learningStores';
import { markTutorialComplete } from '@/apps/korvel/services/learning/learnProgress';
import { getKorvelLandingRoute } from '@/apps/korvel/services/session/rights/permissionTable';
import { PressWatch } from '@/platform/page/PressWatch';
import { findTarget, guidedTargets } from '@/ui/context/guidedTargets';
import {
  GuidedWalkthroughContext,
  type GuidedWalkthroughContextValue,
  LookedForContext,
} from '@/ui/context/guidedWalkthrough';
import { SpotlightContext, type SpotlightProps } from '@/ui/context/spotlight';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { litRect } from './litRect';
import { type ShownStep, WalkthroughStageContext } from './shownStep';

// Their code comes once a walkthrough runs.
const WalkthroughRunner = lazy(() => import('./WalkthroughRunner'));
/**
 * The default export of Spotlight is loaded apart from this bundle, so it can be rendered only
 * under a Suspense.
 */
const LazySpotlight = lazy(() => import('./Spotlight'));

/**
 * Brings its own Suspense, since layers elsewhere get it through SpotlightContext. Without it, a
 * layer opened while the code loads would suspend along with it. Being made once outside the
 * component, it stays the same component between renders.
 */
const Spotlight = (props: SpotlightProps) => (
  <Suspense fallback={null}>
    <LazySpotlight {...props} />
  </Suspense>
);

/**
 * Undefined means not known yet, which is different from nothing saved: ready stays false until
 * there is a value. What is already in memory is used on the first render.
 */
function useSavedWalkthroughs(): SavedWalkthroughs | undefined {
  const [saved, setSaved] = useState(() => savedWalkthroughs.peek());
  useEffect(() => {
    // A failed load is passed over, and the state stays as it was until the subscription brings
    // something.
    savedWalkthroughs.load().then(setSaved, () => undefined);
    return savedWalkthroughs.subscribe(setSaved);
  }, []);
  return saved;
}

const HOME = '/korvel/dashboard';
/**
 * One shared empty set, so that the first state needs no new object on each render.
 */
const NOTHING: ReadonlySet<string> = new Set();

/**
 * The function given gets the whole saved state and must return the whole of it, so callers spread
 * what they don't change.
 */
const change = (next: (saved: SavedWalkthroughs) => SavedWalkthroughs) => savedWalkthroughs.update(next);

/** Teaches the app on its real pages: one control is lit at a time, and using it is the way on. */
export function GuidedWalkthroughProvider({ children }: { children: ReactNode }) {
  const session = useVerifiedKorvelSession();
  const { businessId, vertical } = useBusinessWorkspace();
  const { isResolved, permissions } = useRoleRights(session?.role, session);
  const saved = useSavedWalkthroughs();
  const goTo = usePracticeShop();
  const { action, act } = useAction<'go'>(sayFailure('The guide could not be started.'));
  const [step, setStep] = useState<ShownStep | null>(null);
  const [lookedFor, setLookedFor] = useState<ReadonlySet<string>>(NOTHING);
  // The step card puts itself in this ref, and the watcher below reads it to tell the card from
  // the rest of the page.
  const card = useRef<View>(null);

  // Another tab may be the till of a real shop: what somebody practises beside it holds up nobody.
  const isHere = saved?.running === TOUR || isPractice(businessId);
  // Undefined until the session and its rights are known, as the tiles and steps depend on them.
  // If one of these goes away, the runner is removed although the store still says it runs.
  const running = session && isResolved && isHere ? saved?.running : undefined;
  const active = running !== undefined;
  // Set during render, so that the next walkthrough doesn't open on the last one's step. The check
  // on step ends it after one more render.
  if (!active && step) setStep(null);
  const lit = active && step?.state === 'lit' ? step : undefined;
  const tiles = getMenuTiles(vertical, permissions).filter(hasScreen);
  // A tile's target is itself a route, and it counts only while the tile is lit. For other
  // controls the step says where it leads.
  const wayTo = step?.control === 'tile' ? lit?.target : step?.leadsTo;
  const isAt = (route: string) => wayTo === route;

  // Navigation comes between the two writes on purpose: running is set only once the right shop
  // and page are there. If going there fails, nothing runs. The step always starts at 0, and the
  // places of other walkthroughs are kept.
  const begin = (id: string, route: string) =>
    void act('go', async () => {
      // Whatever still runs, or stands at its end, would go on in the practice shop until this one begins.
      await change((now) => ({ ...now, running: undefined }));
      // Somebody who may not add goods finds some on the shelf.
      const isEmpty = id === FIRST_SALE && permissions.includes('products.create');
      if (id === TOUR) await replaceRoute(HOME);
      else await goTo(isEmpty ? 'empty-practice' : 'new-practice', route);
      await change((now) => ({ ...now, running: id, steps: { ...now.steps, [id]: 0 } }));
    });

  /** Nobody is left among samples, who might take them for their shop. */
  const leave = (id: string, next: (now: SavedWalkthroughs) => SavedWalkthroughs) =>
    void act('go', async () => {
      // running is cleared after next has had its say, so no caller can leave it set by mistake.
      await change((now) => ({ ...next(now), running: undefined }));
      // The tour ran in the user's own shop, so there is no way back to go.
      if (id === TOUR) return;
      // Nothing of an open form counts, and it must not come along into the real shop.
      discardUnsavedChanges();
      await goTo('shop');
    });

  // Only the tour remembers that it was paused. A task just stops, and beginning it again starts
  // from its first step.
  const pause = () =>
    running &&
    leave(running, (now) => (running === TOUR ? { ...now, tour: { ...now.tour, status: 'paused' } } : now));

  // Completion is noted in two places: a task in the learning progress, the tour in its own
  // status.
  function finish() {
    if (!running) return;
    if (running !== TOUR) markTutorialComplete(running);
    // Takes this walkthrough's place out of steps and keeps the others: { a: 3, b: 1 } with a
    // running becomes { b: 1 }. Since steps is pulled out of now, it has to be put back by name.
    leave(running, ({ steps: { [running]: _, ...steps }, ...now }) => ({
      ...now,
      steps,
      ...(running === TOUR && { tour: { status: 'completed', seen: [] } }),
    }));
  }

  const value: GuidedWalkthroughContextValue = {
    ready: saved !== undefined && isResolved,
    savedStatus: saved?.tour.status ?? 'not_started',
    totalSteps: tiles.length,
    active,
    awaitingControl: active && step ? step.control : null,
    highlightedRoute: (active && wayTo) || null,
    activeTargetId: lit?.target ?? null,
    // Keeps the pages already marked as seen; restart empties them before it begins.
    start: () => begin(TOUR, HOME),
    // begin waits for the reset, so that its own writes build on the emptied tour.
    restart: () =>
      void change((now) => ({ ...now, tour: { status: 'not_started', seen: [] } })).then(() =>
        begin(TOUR, HOME),
      ),
    // The first sale ignores the route it is given and starts on the dashboard.
    startTask: ({ id }, route) => begin(id, id === FIRST_SALE ? HOME : route),
    updateTargetRect: litRect.set,
    clearTargetRect: litRect.clear,
    // With nothing lit any route is fine; while something is lit, only the one the step leads to.
    handleRoutePress: (route) => lit === undefined || isAt(route),
    handleDashboardTilePress: (route) => lit === undefined || isAt(route),
  };
  // The view is looked up when asked for, not when rendered, because a control may be mounted
  // again in between. A step that is only read does nothing on use: its Next button leads on
  // instead.
  const watcher = lit && {
    lit: () => findTarget(guidedTargets.now(), lit.target)?.view.current ?? null,
    beside: () => card.current,
    onUse: lit.isToRead ? () => undefined : lit.onUse,
  };

  // PressWatch holds only the app's own children, with the runner and spotlight beside it. The key
  // gives each walkthrough a fresh runner with no state from the last. The 'owner' fallback only
  // satisfies the types, as nothing is active without a session.
  return (
    <GuidedWalkthroughContext value={value}>
      <SpotlightContext value={active ? Spotlight : null}>
        <WalkthroughStageContext value={{ step, card, pause }}>
          <LookedForContext value={active ? lookedFor : null}>
            <PressWatch watcher={watcher ?? null}>{children}</PressWatch>
          </LookedForContext>
          {active ? (
            <Suspense fallback={null}>
              <WalkthroughRunner
                key={running}
                id={running}
                startAt={saved?.steps[running] ?? 0}
                tiles={tiles}
                vertical={vertical}
                permissions={permissions}
                landingRoute={getKorvelLandingRoute(session?.role ?? 'owner')}
                onBegin={setLookedFor}
                onShow={setStep}
                onFinish={finish}
              />
              <Spotlight />
            </Suspense>
          ) : null}
          {action ? (
            <View style={styles.wait}>
              <LoadingSpinner label="Loading…" />
            </View>
          ) : null}
        </WalkthroughStageContext>
      </SpotlightContext>
    </GuidedWalkthroughContext>
  );
}

const styles = StyleSheet.create({
  // The first lesson fills a practice shop with a week of sales, which takes seconds.
  wait: {
    ...StyleSheet.absoluteFill,
    zIndex: 100,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.background,
  },
});
