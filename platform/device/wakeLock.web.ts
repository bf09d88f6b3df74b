/**
 * Keeps the screen on until it is let go. A browser lets go by itself whenever the page is hidden, and some grant it only
 * after a touch: it is asked again each time.
 */
export function keepScreenOn(): () => void {
  // Old browsers, and pages without https, have none.
  const { wakeLock } = navigator as Partial<Pick<Navigator, 'wakeLock'>>;
  if (!wakeLock) return () => undefined;
  let lock: WakeLockSentinel | undefined;
  let isAsking = false;
  let isLeft = false;
  async function ask() {
    if (isAsking || isLeft || document.visibilityState !== 'visible' || (lock && !lock.released)) return;
    isAsking = true;
    lock = await wakeLock?.request('screen').catch(() => undefined);
    isAsking = false;
    if (isLeft) void lock?.release();
  }
  void ask();
  document.addEventListener('visibilitychange', ask);
  document.addEventListener('pointerdown', ask);
  return () => {
    isLeft = true;
    document.removeEventListener('visibilitychange', ask);
    document.removeEventListener('pointerdown', ask);
    void lock?.release();
  };
}
