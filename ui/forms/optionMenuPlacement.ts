export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface OptionMenuPlacement {
  left: number;
  width: number;
  maxHeight: number;
  /** Downward menus hang from `top`, upward ones stand on `bottom`. */
  top?: number;
  bottom?: number;
}

/** Where a menu opens beside its trigger: under it, or above when there is more room. */
export function placeOptionMenu(options: {
  window: { width: number; height: number };
  trigger: Rect;
  minWidth: number;
  /** The least and the greatest height that the menu may be limited to. */
  heightLimits: readonly [least: number, greatest: number];
  /** How much room the menu would like to have below the trigger. */
  roomWanted: number;
}): OptionMenuPlacement {
  const { window, trigger, minWidth, heightLimits, roomWanted } = options;
  const [least, greatest] = heightLimits;
  const width = Math.min(window.width - 32, Math.max(minWidth, trigger.width));
  const maxHeight = Math.min(greatest, Math.max(least, window.height - 40));
  const left = Math.max(12, Math.min(trigger.x, window.width - width - 12));
  const below = window.height - trigger.y - trigger.height - 8;
  // On a low window the menu covers its trigger rather than leave the window.
  const furthest = window.height - maxHeight - 12;
  if (below < Math.min(maxHeight, roomWanted) && trigger.y > below) {
    const bottom = Math.max(12, Math.min(furthest, window.height - trigger.y + 4));
    return { left, width, maxHeight, bottom };
  }
  return { left, width, maxHeight, top: Math.min(furthest, trigger.y + trigger.height + 4) };
}
