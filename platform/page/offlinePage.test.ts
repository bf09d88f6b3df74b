/*
 * Runs the source of the service worker in a Node context of its own, against a small browser
 * built by hand, and checks which page or file comes back as server, line and cache change.
 * openBrowser holds that state: its setters change what the worker's next fetch or cache call
 * meets, while tell hands the worker an event and passes its answer back. Most tests install
 * first, since that fills the cache they go on with. The last test leaves the worker out and
 * checks the page's side, keepPageForOffline, with a registration of its own.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import { keepPageForOffline } from './offlinePage.web';

const code = readFileSync(join(__dirname, '../../public/service-worker.js'), 'utf8');
const html = { headers: { 'content-type': 'text/html' } };
const codeOf = (version: string) => `/_expo/index-${version.repeat(32)}.js`;
const app = (version: string) => new Response(`<script src="${codeOf(version)}"></script>`, html);

type WorkerEvent = Record<string, unknown>;

/** A browser of one page, whose server answers as it is told. */
function openBrowser(firstPage: Response) {
  const newCache = () => {
    const kept = new Map<string, Response>();
    return {
      // The body of a Response can be read only once, so a copy is handed out and the kept one
      // stays readable for the next match.
      match: async (path: string) => kept.get(path)?.clone(),
      put: async (path: string, answer: Response) => void kept.set(path, answer),
      delete: async (path: string) => kept.delete(path),
      keys: async () => [...kept.keys()].map((path) => ({ url: `https://korvel.example${path}` })),
    };
  };
  let cache = newCache();
  const caches = {
    open: async () => cache,
    // Whatever name is given, the one cache is replaced by an empty one. That also ends a silence,
    // which wraps only the object before it; whoever still holds that object goes on waiting.
    delete: async () => {
      cache = newCache();
    },
  };
  let page: Response | null = firstPage;
  const fetched: unknown[] = [];
  let isLineDead = false;
  let files: string[] = [];
  const fetch = async (wanted: string | { mode: string }) => {
    // Noted before anything can fail, so attempts on a dead line count as well.
    fetched.push(wanted);
    // A dead line neither answers nor fails. Having no page, below, rejects at once instead, as a
    // browser does without a network.
    if (isLineDead) return new Promise<Response>(() => undefined);
    if (!page) throw new TypeError('Failed to fetch');
    // A request object or "/" gets the page. Any other path gets a file even while the page is a
    // 502, so a test can break the page alone.
    return wanted === '/' || typeof wanted !== 'string'
      ? page.clone()
      : new Response(wanted.endsWith('.json') ? JSON.stringify(files) : 'code');
  };
  const listeners: Record<string, (event: WorkerEvent) => void> = {};
  const self = {
    location: { origin: 'https://korvel.example' },
    skipWaiting() {},
    addEventListener(name: string, listener: (event: WorkerEvent) => void) {
      listeners[name] = listener;
    },
  };
  // The worker sees just these globals. setTimeout is read here, after beforeEach has put the fake
  // one in place, so advancing the clock moves the worker's timers, too.
  runInNewContext(code, { self, caches, fetch, URL, Response, setTimeout });

  async function tell(name: string, event: WorkerEvent): Promise<Response> {
    const work: unknown[] = [];
    let answer: unknown;
    listeners[name]?.({
      ...event,
      waitUntil: (part: unknown) => work.push(part),
      respondWith: (response: unknown) => {
        answer = response;
      },
    });
    // Waits for the work that was named while the listener ran; parts added later are not in this
    // list. A rejected part makes the whole call reject.
    await Promise.all(work);
    return answer as Promise<Response>;
  }
  const request = { url: 'https://korvel.example/korvel/pos', method: 'GET', mode: 'navigate' };
  return {
    fetched,
    setLineDead(isDead: boolean) {
      isLineDead = isDead;
    },
    /**
     * The browser's cache stops answering: for good, as if its process had died while it kept a file, or for
     * `ms`, as on a busy phone.
     */
    silenceCache(ms?: number) {
      // Taken out before the cache is replaced, or the new functions would end up calling
      // themselves.
      const { match, put } = cache;
      // Without `ms` no timer is set and the promise stays open for good.
      const silence = () => new Promise<void>((resolve) => ms && setTimeout(resolve, ms));
      cache = {
        ...cache,
        match: (path) => silence().then(() => match(path)),
        put: (path, answer) => silence().then(() => put(path, answer)),
      };
    },
    async load(path: string) {
      const asked = { url: `https://korvel.example${path}`, method: 'GET', mode: 'no-cors' };
      return (await tell('fetch', { request: asked })).text();
    },
    install: () => tell('install', {}),
    /** The page sends this request once its line is free. */
    keepEverything(served: string[]) {
      files = served;
      return tell('message', { data: 'keep-everything' });
    },
    serve(served: Response | null) {
      page = served;
    },
    async open(served: Response | null) {
      page = served;
      return (await tell('fetch', { request })).text();
    },
  };
}

// These two stay real, so that Node's own asynchronous work goes on while the clock stands still.
beforeEach(() => jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate'] }));
afterEach(() => jest.useRealTimers());

test('a till that was opened once opens whatever becomes of its server, and a new version the next time', async () => {
  const browser = openBrowser(app('a'));
  await browser.install();
  const [first, second] = await Promise.all([app('a').text(), app('b').text()]);
  const served = [
    null,
    new Response('Bad gateway', { ...html, status: 502 }),
    new Response('Log in to this Wi-Fi', html),
    app('b'),
  ];
  // One visit after the other, as the order counts: no network, a gateway's error, a stranger's
  // page with status 200, then the update. Each still shows the first version, and only the visit
  // after the update shows the second.
  for (const page of served) expect(await browser.open(page)).toBe(first);
  expect(await browser.open(null)).toBe(second);
});

test('an update takes the place of a whole app once all of its own screens are here', async () => {
  const browser = openBrowser(app('a'));
  await browser.install();
  await browser.keepEverything([codeOf('a'), codeOf('c')]);
  const [first, second] = await Promise.all([app('a').text(), app('b').text()]);
  // Unlike in the test above, visiting the update is not enough here: the visit without a network
  // still gets the first version, whose other screens have been kept.
  for (const page of [app('b'), null]) expect(await browser.open(page)).toBe(first);
  // Changes the server without a visit, so what follows is the work of the message alone.
  browser.serve(app('b'));
  await browser.keepEverything([codeOf('b'), codeOf('d')]);
  expect(await browser.open(null)).toBe(second);
  // The last visit left the server without a page, so fetching would fail: this file has to come
  // from what was kept.
  expect(await browser.load(codeOf('d'))).toBe('code');
});

test('a file that the page needs while it is being kept crosses the line once', async () => {
  const browser = openBrowser(app('a'));
  const path = `/_expo/pos-${'c'.repeat(32)}.js`;
  expect(await Promise.all([browser.load(path), browser.load(path)])).toEqual(['code', 'code']);
  expect(await browser.load(path)).toBe('code');
  // The server could have answered all three loads alike, so only this list shows that the second
  // shared the first one's request and the third needed none.
  expect(browser.fetched).toEqual([path]);
});

test('whoever loads the page again after its line has died does not wait for the old answer', async () => {
  const browser = openBrowser(app('a'));
  const path = `/_expo/pos-${'c'.repeat(32)}.js`;
  browser.setLineDead(true);
  void browser.load(path);
  await jest.advanceTimersByTimeAsync(30_000);
  browser.setLineDead(false);
  expect(await browser.load(path)).toBe('code');
});

test('a till whose browser has lost its cache opens from the network, and without one the next time', async () => {
  const browser = openBrowser(app('a'));
  await browser.install();
  browser.silenceCache();
  const opening = browser.open(app('b'));
  const loading = browser.load(`/_expo/pos-${'c'.repeat(32)}.js`);
  // Both requests are under way before the clock moves. Awaiting them first would hang, since only
  // this line lets the worker's timers run out.
  await jest.advanceTimersByTimeAsync(10_000);
  const second = await app('b').text();
  expect([await opening, await loading]).toEqual([second, 'code']);
  expect(await browser.open(null)).toBe(second);
});

test('without a network, a till whose browser has lost its cache says how it opens, and opens once there is one', async () => {
  const browser = openBrowser(app('a'));
  await browser.install();
  browser.silenceCache();
  const opening = browser.open(null);
  await jest.advanceTimersByTimeAsync(15_000);
  // The `s` flag lets the dot match line breaks, as the two languages may stand on different
  // lines.
  expect(await opening).toMatch(/Close the whole browser.*Isara nang buo ang browser/s);
  const again = browser.open(app('b'));
  await jest.advanceTimersByTimeAsync(10_000);
  expect(await again).toBe(await app('b').text());
});

test('a phone that is slow to find a file has it on a line that has died, too', async () => {
  const browser = openBrowser(app('a'));
  await browser.install();
  browser.silenceCache(7000);
  browser.setLineDead(true);
  const loaded = jest.fn();
  void browser.load(`/_expo/index-${'a'.repeat(32)}.js`).then(loaded);
  // One lookup takes 7000 ms and two in a row would take 14000, so the file must be there after a
  // single slow one. With the line dead, it can only come from the cache.
  await jest.advanceTimersByTimeAsync(10_000);
  expect(loaded).toHaveBeenCalledWith('code');
});

test('whichever worker is there once the line is free keeps the other screens', async () => {
  const heard: string[] = [];
  const worker = (name: string) => ({ postMessage: () => heard.push(name) });
  const registration = { active: worker('before the update') };
  const serviceWorker = { register: async () => registration, ready: Promise.resolve(registration) };
  Object.assign(globalThis, { __DEV__: false, navigator: { serviceWorker } });
  keepPageForOffline();
  // Shorter than the 1500 ms of quiet that the page waits for at least, so the worker changes
  // before the message goes out.
  await jest.advanceTimersByTimeAsync(1000);
  registration.active = worker('of the update');
  await jest.advanceTimersByTimeAsync(10_000);
  expect(heard).toEqual(['of the update']);
});
