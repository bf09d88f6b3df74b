// Opens the app without a network once it has been opened with one.
// A new version is taken over only when all that it starts with has arrived, so that a weak connection
// never leaves a till with half an app.
const cacheName = 'korvel-app-1';
const pageKey = '/kept/page';
const listKey = '/kept/files';
/** The page of an update waits here for the code of its other screens: they would not open without a network. */
const nextPageKey = '/kept/next-page';

/** Files whose names carry a digest of their content never change. */
const isFixed = (path) => /[.-][\da-f]{32}\b/.test(path);
const isPublic = (path) => /^\/(?:assets|manifests)\/|\.webmanifest$/.test(path);

/** What strangers open: these pages need a network, and nothing of the app. */
const isForStrangers = (path) =>
  /^\/pages\/|^\/korvel\/(?:(?:shop|distribution(?=\/[^/]))(?:\/[^/]+)?|loyalty-check|rewards-register|employee-pass|plenbo\/(?:accept-quotation|acknowledge-statement|view-bill))\/?$/.test(
    path,
  );

const openCache = () => caches.open(cacheName);

async function download(path) {
  const answer = await fetch(path);
  if (!answer.ok) throw new Error(`${path} answered ${answer.status}`);
  return answer;
}

/** Longer than the slowest phone looks for a file. */
const SILENCE_MS = 5000;
let renewedAt = 0;

/**
 * What is kept at a path. A browser that loses the app's process while a file is being kept can leave the cache silent for as
 * long as it runs, and no page of the app would open any more. Whoever has a network begins a new cache then; without one the
 * old cache has to do, which answers again once the browser has been closed.
 */
async function find(path) {
  const start = Date.now();
  let isSilent = true;
  const asked = openCache()
    .then((cache) => cache.match(path))
    .finally(() => {
      isSilent = false;
    });
  await Promise.race([asked, new Promise((resolve) => setTimeout(resolve, SILENCE_MS))]);
  // A hotel's Wi-Fi answers with a page of its own, and a line that has died never: a cache that was only slow is there by then.
  if (isSilent) {
    const hasNetwork = download('/offline-files.json').then((list) => list.json());
    await Promise.race([asked, hasNetwork.catch(() => asked)]);
  }
  if (!isSilent) return asked;
  if (start > renewedAt) {
    renewedAt = Date.now();
    await caches.delete(cacheName);
  }
}

/** What is on its way: the page asks for files that are also being kept for it. */
const coming = new Map();

/** A line that has died may never say so. Whoever loads the page again after that asks anew. */
const PATIENCE_MS = 20_000;

async function fetchAndKeep(path) {
  const answer = await download(path);
  const cache = await openCache();
  await cache.put(path, answer.clone()).catch(() => undefined);
  return answer;
}

/** From the device, else from the network. A full device keeps nothing and works on. */
async function keep(path) {
  const kept = await find(path);
  if (kept) return kept;
  const asked = coming.get(path) ?? fetchAndKeep(path);
  if (!coming.has(path)) {
    const forget = () => coming.get(path) === asked && coming.delete(path);
    coming.set(path, asked);
    setTimeout(forget, PATIENCE_MS);
    asked.then(forget, forget);
  }
  return (await asked).clone();
}

/** All that a page names: its own code, and that of the screens which visits begin with. */
function startFilesOf(html) {
  const named = new Set([...html.matchAll(/["'](\/[^"']+)["']/g)].map(([, path]) => path));
  return [...named].filter((path) => isFixed(path) && !isOfOtherBrowsers(path));
}

/** Opens with the page from the next time on, but not in place of a whole app before all of this one is here. */
async function takeOver(page, keepFile = keep) {
  if (!page.ok || !page.headers.get('content-type')?.includes('text/html')) return;
  const files = startFilesOf(await page.clone().text());
  // A page without them is not the app, but what its host or a hotel's Wi-Fi shows instead.
  if (files.length === 0) return;
  await Promise.all(files.map(keepFile));
  const cache = await openCache();
  const kept = await Promise.all(files.map((path) => cache.match(path)));
  if (!kept.every(Boolean)) return;
  const listed = await (await cache.match(listKey))?.json();
  const isWhole = !listed || files.every((path) => listed.includes(path));
  await cache.put(isWhole ? pageKey : nextPageKey, page);
}

/** By then no phone is only slow. */
const HOPELESS_MS = 12_000;

/** In both languages: which one the till speaks is kept where nothing answers. It tries again by itself. */
const howToOpen = () =>
  new Response(
    `<!DOCTYPE html>
<html lang="en">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1" />
    <title>Korvel</title>
    <style>
      body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #f8fcfb; color: #111d30;
        font: 17px/1.5 -apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, Helvetica, Arial, sans-serif; }
      main { max-width: 26em; padding: 24px; }
      h1 { margin: 0 0 8px; font-size: 22px; line-height: 1.3; }
      p { margin: 0 0 24px; }
    </style>
  </head>
  <body>
    <main>
      <h1>Close the whole browser, then open Korvel again</h1>
      <p>There is no network, and this browser is stuck. On a phone, swipe it away from your open apps. Your sales are safe on this device.</p>
      <div lang="fil">
        <h1>Isara nang buo ang browser, tapos buksan ulit ang Korvel</h1>
        <p>Walang network, at nag-hang ang browser na ito. Sa cellphone, i-swipe ito paalis sa mga bukas na app. Ligtas sa device na ito ang mga benta mo.</p>
      </div>
    </main>
    <script>
      const again = () => location.reload();
      addEventListener('online', again);
      setTimeout(again, 30000);
    </script>
  </body>
</html>`,
    { status: 503, headers: { 'content-type': 'text/html' } },
  );

/**
 * The kept page opens at once, however slow the line is. A newer one is fetched meanwhile, with all that it starts with,
 * and opens the next time.
 */
async function openPage(event) {
  const asked = find(pageKey);
  const fresh = asked.then(() => fetch(event.request));
  const isHopeless = Promise.race([
    asked.then(() => false),
    new Promise((resolve) => setTimeout(resolve, HOPELESS_MS, true)),
  ]);
  const renewed = isHopeless.then((isStuck) => isStuck || fresh.then((page) => takeOver(page.clone())));
  event.waitUntil(renewed.catch(() => undefined));
  if (await isHopeless) return howToOpen();
  return (await asked) ?? fresh;
}

async function newestFirst(request) {
  const cache = await openCache();
  try {
    const answer = await fetch(request);
    if (answer.ok) await cache.put(request, answer.clone()).catch(() => undefined);
    return answer;
  } catch (error) {
    const kept = await cache.match(request);
    if (kept) return kept;
    throw error;
  }
}

/** The engine of the database comes in two builds, and a browser runs one of them. */
const isOfOtherBrowsers = (path) =>
  ('Suspending' in WebAssembly
    ? /\/sqliteWorker-|wa-sqlite-async/
    : /\/suspendingSqliteWorker-|wa-sqlite-jspi/
  ).test(path);

/** Every screen of this version; the files of the one before stay for pages that are still open. */
async function keepEverything() {
  const cache = await openCache();
  const list = await download('/offline-files.json');
  const files = (await list.clone().json()).filter((path) => !isOfOtherBrowsers(path));
  // Side by side: one after another, hundreds of small files would mostly be waited for.
  const left = [...files];
  const keepNext = async () => {
    for (let path = left.shift(); path; path = left.shift()) await keep(path);
  };
  await Promise.all([keepNext(), keepNext(), keepNext(), keepNext()]);
  const listed = (await (await cache.match(listKey))?.json()) ?? [];
  const before = listed.filter((path) => !isOfOtherBrowsers(path));
  if (JSON.stringify(before) === JSON.stringify(files)) return;
  const next = await cache.match(nextPageKey);
  if (next) {
    // Another update may have come since the list did.
    if (!startFilesOf(await next.clone().text()).every((path) => files.includes(path))) return;
    await cache.put(pageKey, next);
    await cache.delete(nextPageKey);
  }
  const wanted = new Set([...files, ...before]);
  for (const request of await cache.keys()) {
    const { pathname } = new URL(request.url);
    if (isFixed(pathname) && !wanted.has(pathname)) await cache.delete(request);
  }
  await cache.put(listKey, list);
}

/**
 * What is kept while a worker is being installed is also kept as the browser compiles it, which saves a slow phone a second at
 * each later visit. The worker before this one may have kept the file already, without that.
 */
async function keepCompiled(path) {
  const kept = await find(path);
  if (kept) await (await openCache()).put(path, kept).catch(() => undefined);
  else await keep(path);
}

// The build writes its version below, so that each has a worker of its own to install.
self.addEventListener('install', (event) => {
  event.waitUntil(download('/').then((page) => takeOver(page, keepCompiled)));
  self.skipWaiting();
});

self.addEventListener('activate', (event) => {
  event.waitUntil(self.clients.claim());
});

self.addEventListener('message', (event) => {
  if (event.data === 'keep-everything') event.waitUntil(keepEverything().catch(() => undefined));
});

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== 'GET' || origin !== self.location.origin || isForStrangers(pathname)) return;
  if (request.mode === 'navigate') event.respondWith(openPage(event));
  else if (isFixed(pathname)) event.respondWith(keep(pathname));
  else if (isPublic(pathname)) event.respondWith(newestFirst(request));
});
