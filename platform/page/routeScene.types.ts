/** A picture of the whole window, taken by the desktop program that shows the page. */
export interface DesktopFrame {
  route: string;
  dataUrl: string;
  width: number;
  height: number;
}

/** The part of the page that shows the business app's routes. */
export interface RouteScene {
  /** The window's own path, which the browser changes with the route. */
  path(): string;
  /** What a person can read in the scene now. */
  text(): string;
  /** The screen on top; null while none is drawn. */
  screen(): { title: string; height: number } | null;
  /** Puts a still copy of the scene over it; answers how to take it away, or null without a scene. */
  freeze(): (() => void) | null;
  /** Covers the scene with the matching part of a window picture, or with its plain background. */
  cover(frame: DesktopFrame | null): (() => void) | null;
  /** Set by a page that embeds the app and keeps its chrome across routes. */
  hasPersistentShell(): boolean;
  clearPersistentShell(): void;
  /** Null where no desktop program shows the page. */
  captureFrame: (() => Promise<Omit<DesktopFrame, 'route'> | null>) | null;
}
