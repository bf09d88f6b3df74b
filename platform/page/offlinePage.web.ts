function whenIdle(work: () => void) {
  // Safari knows no idle time.
  if ('requestIdleCallback' in window) window.requestIdleCallback(work);
  else setTimeout(work, 3000);
}

async function install(): Promise<void> {
  await navigator.serviceWorker.register('/service-worker.js');
  const { active } = await navigator.serviceWorker.ready;
  whenIdle(() => active?.postMessage('keep-everything'));
}

/** Lets the page open without a network from the next time on. */
export function keepPageForOffline(): void {
  // The development server changes its code without changing its names.
  if (__DEV__ || !('serviceWorker' in navigator)) return;
  install().catch((error) => console.warn('The app cannot open offline in this browser', error));
}
