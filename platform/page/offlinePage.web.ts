import { runAfterInteractions } from '@/platform/app/background';

const QUIET_MS = 1500;
const LONGEST_MS = 8000;

/** Once nothing has come over the line for a moment: on a slow one the first screen would wait for all the others. */
function whenLineIsFree(work: () => void) {
  const latest = setTimeout(finish, LONGEST_MS);
  let quiet = setTimeout(finish, QUIET_MS);
  const arrivals = new PerformanceObserver(() => {
    clearTimeout(quiet);
    quiet = setTimeout(finish, QUIET_MS);
  });
  function finish() {
    arrivals.disconnect();
    clearTimeout(latest);
    clearTimeout(quiet);
    work();
  }
  arrivals.observe({ type: 'resource' });
}

async function install(): Promise<void> {
  await navigator.serviceWorker.register('/service-worker.js');
  const registration = await navigator.serviceWorker.ready;
  // The worker of an update may have taken over by then, and the one before hears nothing any more.
  whenLineIsFree(() => registration.active?.postMessage('keep-everything'));
}

/** Lets the page open without a network from the next time on. */
export function keepPageForOffline(): void {
  // The development server changes its code without changing its names.
  if (__DEV__ || !('serviceWorker' in navigator)) return;
  // The browser also compiles what is kept here for the next visit, which would hold up this one.
  runAfterInteractions(() =>
    install().catch((error) => console.warn('The app cannot open offline in this browser', error)),
  );
}
