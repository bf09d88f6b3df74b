import { createHash } from 'node:crypto';
import {
  appendFileSync,
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join, relative } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';
import { bin, cacheFolder, PlainError, root, run } from './machine.mjs';
import { buildPublicPages } from './publicPages.mjs';
import { isText } from './webServer.mjs';

const RUNS_AT_ONCE = '//# allFunctionsCalledOnLoad\n';

const sources = ['apps', 'ui', 'platform', 'assets', 'public'];
const files = [
  '.env',
  '.env.local',
  '.env.production',
  'app.json',
  'babel.config.js',
  'metro.config.js',
  'index.ts',
  'package-lock.json',
  'scripts/lib/publicPages.mjs',
  'scripts/lib/webBuild.mjs',
  'scripts/lib/webChunks.js',
  'tsconfig.json',
];

function* walk(folder) {
  if (!existsSync(folder)) return;
  for (const entry of readdirSync(folder, { withFileTypes: true }).sort((a, b) =>
    a.name < b.name ? -1 : 1,
  )) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) yield* walk(path);
    else if (!/\.test\.tsx?$/.test(entry.name)) yield path;
  }
}

function fingerprint(settings) {
  const hash = createHash('sha256').update(JSON.stringify(settings));
  for (const path of [
    ...sources.flatMap((name) => [...walk(join(root, name))]),
    ...files.map((name) => join(root, name)),
  ]) {
    if (!existsSync(path) || !statSync(path).isFile()) continue;
    hash.update(relative(root, path)).update(readFileSync(path));
  }
  return hash.digest('hex');
}

/**
 * Where everything is kept on the device, the page's head also has the file opened that was used last: see `sqlite.web.ts`. Code
 * that never comes must not keep the file from other tabs.
 */
const openFileEarly = `
    try {
      const fileName = localStorage.getItem('korvel.lastDatabase');
      if (!found && fileName && navigator.serviceWorker?.controller && navigator.locks && !document.hidden) {
        korvelDatabase.postMessage({ id: 0, fileName, command: { kind: 'hold' } });
        korvelHeldFile = fileName;
        korvelValues = new Promise((done) => {
          const request = indexedDB.open('korvel-key-value', 1);
          request.onupgradeneeded = () => request.result.createObjectStore('values');
          request.onsuccess = () => done(request.result);
          request.onerror = () => done();
        });
        setTimeout(() => {
          if (!korvelHeldFile) return;
          korvelHeldFile = undefined;
          korvelDatabase?.terminate();
          korvelDatabase = undefined;
        }, 20000);
      }
    } catch {}`;

/**
 * The head of the page starts the database's worker: later the page is busy with its own code, and lets none begin. And it
 * asks for the first screen's code, which the app's own code would name only once it runs.
 */
function startEarly(folder, firstFiles) {
  const scripts = join(folder, '_expo/static/js/web');
  const addressOf = (name) => {
    const file = existsSync(scripts) && readdirSync(scripts).find((each) => each.startsWith(`${name}-`));
    return file && `/_expo/static/js/web/${file}`;
  };
  const [small, usual] = ['suspendingSqliteWorker', 'sqliteWorker'].map(addressOf);
  if (!small || !usual) return;
  const page = join(folder, 'index.html');
  const files = firstFiles.map(([path, names]) => [path.replace(/^.*\/routes|\.tsx$/g, ''), names]);
  const html = readFileSync(page, 'utf8');
  const tags = html.match(/<script src="[^"]+" defer><\/script>/g);
  const large = tags.slice(-2).map((tag) => tag.split('"')[1]);
  // A worker that fails before the app listens has to be started anew.
  const start = `<script>
    if (!found) {
      korvelDatabase = new Worker('Suspending' in WebAssembly ? '${small}' : '${usual}');
      korvelDatabase.onerror = () => (korvelDatabase = undefined);
    }
    ${openFileEarly}
    const firstFiles = (!found && ${JSON.stringify(Object.fromEntries(files))}[location.pathname]) || [];
    // Where all of these files are kept on the device, they run with the page's own code.
    if (navigator.serviceWorker?.controller) {
      document.write(firstFiles.map((path) => '<script src="' + path + '" defer></' + 'script>').join(''));
    } else if (firstFiles.length > 0) {
      // Over a line, the page's own code comes first, and runs while these arrive: one of its two large files is here by then.
      new PerformanceObserver((arrived, observer) => {
        if (!arrived.getEntries().some(({ name }) => ${JSON.stringify(large)}.includes(new URL(name).pathname))) return;
        observer.disconnect();
        for (const href of firstFiles) {
          document.head.append(Object.assign(document.createElement('link'), { rel: 'preload', as: 'script', href }));
        }
      }).observe({ type: 'resource', buffered: true });
    }
  </script>`;
  const own = tags.pop();
  // All in the head: what the page shows meanwhile is parsed while they come.
  const guarded = (tag) => tag.replace(' defer>', ' defer onerror="fileIsLost()">');
  const head = [...tags.map(guarded), start, guarded(own)].join('');
  writeFileSync(
    page,
    [...tags, own]
      .reduce((rest, tag) => rest.replace(tag, ''), html)
      .replace('</head>', () => `${head}</head>`),
  );
}

/**
 * Most of what the first screens bring runs at once. Told so, a browser compiles it while it still arrives; else it does so
 * function by function while somebody waits. The bundler has shortened the names of each module by itself: shortened once more
 * for the whole file, the same things bear the same names, which packs smaller.
 */
async function prepareFirstFiles(folder) {
  const page = readFileSync(join(folder, 'index.html'), 'utf8');
  const left = [...new Set([...page.matchAll(/\/_expo\/[^"']+\.js/g)].map(([path]) => join(folder, path)))];
  const prepareNext = async () => {
    const file = left.shift();
    if (!file) return;
    // One letter beyond the plain ones, and a browser keeps all the code in twice the memory.
    const options = ['--mangle', '--format', 'ascii_only=true', '--output', file];
    const code = await run(process.execPath, [bin('terser/bin/terser'), file, ...options]);
    if (code !== 0) throw new PlainError(`${file} could not be shortened.`);
    writeFileSync(file, RUNS_AT_ONCE + readFileSync(file, 'utf8'));
    await prepareNext();
  };
  await Promise.all([prepareNext(), prepareNext(), prepareNext()]);
}

/**
 * Puts the packed form beside each text, for web servers that look there. The strongest packing makes a first visit a tenth
 * smaller, and takes seconds that nobody could wait for at the first request.
 */
async function packTexts(folder) {
  const pack = promisify(brotliCompress);
  const texts = [...walk(folder)].filter(isText);
  await Promise.all(texts.map(async (path) => writeFileSync(`${path}.br`, await pack(readFileSync(path)))));
}

/**
 * Builds the web app into a folder, unless that folder already holds a build of exactly these sources.
 * `development` keeps the tools for those who work on the app (gallery, seeding) in the build.
 */
export async function buildWeb({ development = false, quiet = true } = {}) {
  const folder = join(cacheFolder, development ? 'web-development' : 'web');
  const stamp = join(folder, '.fingerprint');
  // The cloud's address, for one, is built in.
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
  const wanted = fingerprint({ development, settings: settings.sort() });
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return folder;
  // Two builds at once do not write into each other's files.
  const made = `${folder}-${process.pid}`;
  rmSync(made, { recursive: true, force: true });
  const args = [bin('expo/bin/cli'), 'export', '--platform', 'web', '--output-dir', made];
  if (development) args.push('--dev', '--no-minify');
  const list = `${made}.json`;
  const code = await run(process.execPath, args, {
    stdio: quiet ? ['ignore', 'ignore', 'inherit'] : 'inherit',
    env: {
      ...process.env,
      CI: '1',
      EXPO_NO_TELEMETRY: '1',
      NODE_ENV: development ? 'development' : 'production',
      FIRST_FILES_LIST: list,
    },
  });
  // A build that was broken off says that all went well.
  if (code !== 0 || !existsSync(join(made, '_expo'))) {
    throw new PlainError('The web app could not be built; the lines above say why.');
  }
  appendFileSync(join(made, 'service-worker.js'), `// ${wanted}\n`);
  startEarly(made, JSON.parse(readFileSync(list, 'utf8')));
  rmSync(list);
  if (!development) await prepareFirstFiles(made);
  // The page keeps these files for days without a network; see public/service-worker.js.
  const offline = ['_expo', 'assets'].flatMap((name) => [...walk(join(made, name))]);
  const paths = offline.map((path) => `/${relative(made, path).replaceAll('\\', '/')}`);
  writeFileSync(join(made, 'offline-files.json'), JSON.stringify(paths));
  await buildPublicPages(made, { development });
  if (!development) await packTexts(made);
  writeFileSync(join(made, '.fingerprint'), wanted);
  rmSync(folder, { recursive: true, force: true });
  renameSync(made, folder);
  return folder;
}
