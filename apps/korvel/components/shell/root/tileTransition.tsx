import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { loadRouteCode } from '@/platform/page/routeCode';
import { routeScene } from '@/platform/page/routeScene';
import type { DesktopFrame, RouteScene } from '@/platform/page/routeScene.types';

/** The screen that was left, held still over the page until its successor has drawn. */
interface PreservedScene {
  from: string;
  to: string;
  text: string;
  leave: () => void;
}

const longestHoldMs = 5000;
const frameMs = 16;
const captureAfterMs = 180;
/** Less is a placeholder. */
const leastText = 40;

let preserved: PreservedScene | null = null;
let latest = 0;
let desktopFrame: DesktopFrame | null = null;
let captureTimer: ReturnType<typeof setTimeout> | undefined;

function release() {
  const scene = preserved;
  preserved = null;
  scene?.leave();
}

function preserve(page: RouteScene, to: string) {
  release();
  const from = cleanKorvelRoute(page.path());
  // A screen that opens itself again never leaves an empty page, and could not be told from itself.
  if (from === to) return;
  const persistent = page.hasPersistentShell();
  const frameFits = desktopFrame?.route === from;
  const text = page.text();
  const remove = persistent ? page.cover(frameFits ? desktopFrame : null) : page.freeze();
  if (!remove) return;
  const cap = setTimeout(release, longestHoldMs);
  preserved = {
    from,
    to,
    text,
    leave() {
      clearTimeout(cap);
      remove();
    },
  };
}

function navigateSafely(navigate: () => void): boolean {
  try {
    navigate();
    return true;
  } catch (error) {
    console.warn('Korvel navigation was rejected', error);
    return false;
  }
}

/**
 * Answers whether the page has another text than the one that was left, or a screen that has not changed yet
 * would count.
 */
function hasNewText(page: RouteScene, scene: PreservedScene): boolean {
  const text = page.text();
  return text.length > leastText && text !== scene.text;
}

function isReady(page: RouteScene, scene: PreservedScene): boolean {
  const route = cleanKorvelRoute(page.path());
  if (route === scene.from || !hasNewText(page, scene)) return false;
  const screen = page.screen();
  // Somebody who is sent on to another page, such as the login, may find one without a shell.
  if (!screen) return route !== scene.to;
  return screen.title !== '' && (screen.height > 0 || page.hasPersistentShell());
}

function watchForDestination(page: RouteScene, scene: PreservedScene) {
  let cancelNext = () => {};

  function check() {
    cancelNext();
    if (preserved !== scene) return;
    if (isReady(page, scene)) {
      release();
      return;
    }
    // A page in the background gets no frames.
    const frame = requestAnimationFrame(check);
    const timer = setTimeout(check, frameMs);
    cancelNext = () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }

  const { leave } = scene;
  scene.leave = () => {
    cancelNext();
    leave();
  };
  check();
}

function navigateInTransition(route: string, navigate: () => void) {
  if (routeScene) preserve(routeScene, route);
  const scene = preserved;
  if (!navigateSafely(navigate)) release();
  else if (routeScene && scene && preserved === scene) watchForDestination(routeScene, scene);
}

/** Changes the route without an empty moment between two screens. */
export function runKorvelTileTransition(path: string, navigate: () => void): void {
  const route = cleanKorvelRoute(path);
  latest += 1;
  const transition = latest;
  const code = loadRouteCode(route);
  if (!code) {
    navigateInTransition(route, navigate);
    return;
  }
  // The screen that is left stays alive until its successor can draw; whoever taps again meanwhile goes there.
  code.finally(() => {
    if (transition === latest) navigateInTransition(route, navigate);
  });
}

async function captureForNextTransition(page: RouteScene, route: string) {
  const showsRoute = () => cleanKorvelRoute(page.path()) === route;
  if (!showsRoute()) return;
  const frame = await page.captureFrame?.().catch(() => null);
  if (frame && showsRoute()) desktopFrame = { ...frame, route };
}

/** Screens and the access gate say here that a route has drawn. */
export function markKorvelTileTransitionReady(path: string): void {
  const route = cleanKorvelRoute(path);
  if (!routeScene) return;
  const page = routeScene;
  const isShown = cleanKorvelRoute(page.path()) === route;
  if (isShown && preserved && preserved.from !== route && hasNewText(page, preserved)) release();
  if (page.hasPersistentShell() && page.captureFrame) {
    clearTimeout(captureTimer);
    captureTimer = setTimeout(() => captureForNextTransition(page, route), captureAfterMs);
  }
}

/** Draws nothing: the held scene lies over the page itself. */
export function KorvelTileTransitionHost() {
  return null;
}
