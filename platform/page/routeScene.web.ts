/*
 * Finds the part of the page that shows the app's routes, reads its text and top screen, and lays
 * still layers over it. A layer is either a copy of the scene or a box with a window picture or a
 * plain colour; placeOver puts both in place and answers the function that removes them. Elements
 * are looked up anew at each call, so a scene that was drawn again is still found. Outside a
 * browser the whole object is null.
 */
import type { DesktopFrame, RouteScene } from './routeScene.types';

declare global {
  interface Window {
    korvelDesktopNavigation?: { captureFrame?: () => Promise<unknown> };
  }
}

const background = '#F8FCFB';
const stillLayer = '2147483000';

function findScene(): HTMLElement | null {
  return document.querySelector<HTMLElement>('[data-testid="korvel-route-scene"]');
}

/** Screens further down the stack stay in the page, but take no room. */
function findScreen(): HTMLElement | undefined {
  const screens = document.querySelectorAll<HTMLElement>('[data-testid="korvel-screen-root"]');
  // An element that is not displayed has no client rects. Searched from the end, the last screen
  // in the document that takes room wins.
  return [...screens].reverse().find((screen) => screen.getClientRects().length > 0);
}

function placeOver(scene: HTMLElement, still: HTMLElement): () => void {
  // Measured once: the layer stays where the scene was, even if the scene moves or changes its
  // size afterwards.
  const { left, top, width, height } = scene.getBoundingClientRect();
  still.dataset.korvelPreservedScene = 'true';
  still.setAttribute('aria-hidden', 'true');
  Object.assign(still.style, {
    position: 'fixed',
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
    zIndex: stillLayer,
    overflow: 'hidden',
    pointerEvents: 'none',
    contain: 'strict',
    backgroundColor: getComputedStyle(scene).backgroundColor || background,
  });
  document.body.append(still);
  return () => still.remove();
}

/** A copied element starts scrolled to its top. */
function copyScrolling(from: HTMLElement, to: HTMLElement) {
  const copies = to.querySelectorAll('*');
  // Elements are paired by their position in the document, which holds because the copy is deep
  // and nothing was added or taken out.
  from.querySelectorAll('*').forEach((element, index) => {
    const copy = copies[index];
    if (!copy || (element.scrollTop === 0 && element.scrollLeft === 0)) return;
    copy.scrollTop = element.scrollTop;
    copy.scrollLeft = element.scrollLeft;
  });
}

function freeze(): (() => void) | null {
  const scene = findScene();
  if (!scene) return null;
  const still = scene.cloneNode(true) as HTMLElement;
  // With its test ids left on, the copy would be found by findScreen, which takes the last screen
  // in the document, and ids would exist twice.
  for (const element of [still, ...still.querySelectorAll('[data-testid], [id]')]) {
    element.removeAttribute('data-testid');
    element.removeAttribute('id');
  }
  const remove = placeOver(scene, still);
  // Only after placeOver: an element outside the document has no layout and cannot be scrolled.
  copyScrolling(scene, still);
  return remove;
}

function cover(frame: DesktopFrame | null): (() => void) | null {
  const scene = findScene();
  if (!scene) return null;
  const still = document.createElement('div');
  const remove = placeOver(scene, still);
  if (frame) {
    // The picture shows the whole window, so it is shifted back by the scene's own offset: a scene
    // at left 80 and top 40 gets the position -80px -40px.
    const { left, top } = scene.getBoundingClientRect();
    Object.assign(still.style, {
      backgroundImage: `url("${frame.dataUrl}")`,
      backgroundRepeat: 'no-repeat',
      backgroundSize: `${frame.width}px ${frame.height}px`,
      backgroundPosition: `${-left}px ${-top}px`,
    });
  }
  return remove;
}

async function captureFrame() {
  // Read before the wait, so the size is that of the window when the picture was asked for.
  const { innerWidth: width, innerHeight: height } = window;
  const dataUrl = await window.korvelDesktopNavigation?.captureFrame?.();
  // No quotation mark gets through this pattern; one would end the `url("…")` that cover writes.
  const isPicture = typeof dataUrl === 'string' && /^data:image\/[a-z+]+;base64,[\w+/=]+$/i.test(dataUrl);
  return isPicture ? { dataUrl, width, height } : null;
}

const inBrowser = typeof document !== 'undefined';

export const routeScene: RouteScene | null = inBrowser
  ? {
      path: () => window.location.pathname,
      // biome-ignore lint/performance/useDomNodeTextContent: the hidden screens of the stack must not count
      text: () => findScene()?.innerText.trim() ?? '',
      screen() {
        const screen = findScreen();
        if (!screen) return null;
        const label = screen.getAttribute('aria-label') ?? '';
        return {
          title: label.replace(/^korvel screen:/i, '').trim(),
          height: screen.getBoundingClientRect().height,
        };
      },
      freeze,
      cover,
      hasPersistentShell: () => document.documentElement.dataset.korvelPersistentShell === 'true',
      clearPersistentShell() {
        delete document.documentElement.dataset.korvelPersistentShell;
      },
      // Looked up at each reading, so a bridge that appears after this module has run still
      // counts.
      get captureFrame() {
        return window.korvelDesktopNavigation?.captureFrame ? captureFrame : null;
      },
    }
  : null;
