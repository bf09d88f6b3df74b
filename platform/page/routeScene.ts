import type { RouteScene } from './routeScene.types';

/** A phone draws its screens itself; there is no page to hold still. */
export const routeScene: RouteScene | null = null;
