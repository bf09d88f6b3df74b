// The pages that strangers open from a link: small files of their own beside the app, each with all that it needs.
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { cacheFolder, root } from './machine.mjs';

/** The name of the page that answers an address; null where the app does. public/index.html and the service worker say the same. */
export function publicPageAt(path) {
  const [, many, one, paper] =
    /^\/korvel\/(?:(shop|distribution(?=\/[^/]))(?:\/[^/]+)?|(loyalty-check|rewards-register|employee-pass)|plenbo\/(accept-quotation|acknowledge-statement|view-bill))\/?$/.exec(
      path,
    ) ?? [];
  return many ?? one ?? paper ?? null;
}

const common = {
  bundle: true,
  write: false,
  absWorkingDir: root,
  alias: { '@': root },
  // These files ask the browser for what a phone's app asks its system for.
  resolveExtensions: ['.web.tsx', '.web.ts', '.tsx', '.ts', '.jsx', '.js', '.json'],
  charset: 'utf8',
  logLevel: 'silent',
};

/**
 * Works out now, instead of on every phone, what the app's own files say of trades, product pictures and
 * Filipino.
 */
async function readApp(esbuild) {
  const phrases = readdirSync(join(root, 'ui/language/phrases')).filter((file) => file.endsWith('.ts'));
  const contents = `
    import { productIconDataUri } from '@/apps/korvel/components/catalog/icons/productIconDataUri';
    import { PRODUCT_ICON_CATALOG } from '@/apps/korvel/services/catalog/productIcons';
    import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';
    ${phrases.map((file, index) => `import * as p${index} from '@/ui/language/phrases/${file}';`).join('\n')}
    export const filipino = Object.assign({}, ...[${phrases.map((_, index) => `p${index}`)}].flatMap(Object.values));
    export const trades = Object.fromEntries(BUSINESS_VERTICALS.map(({ id, name, soft, band }) =>
      [id, { name, soft, from: band.from, to: band.to }]));
    export const pictures = PRODUCT_ICON_CATALOG.map(({ key }) =>
      [key, decodeURIComponent(productIconDataUri(key).replace(/^[^,]*,/, ''))]);
  `;
  const { outputFiles } = await esbuild.build({
    ...common,
    stdin: { contents, resolveDir: root, loader: 'ts' },
    format: 'esm',
    platform: 'node',
    loader: { '.png': 'empty' },
  });
  return import(`data:text/javascript,${encodeURIComponent(outputFiles[0].text)}#${Date.now()}`);
}

const inScript = (value) => JSON.stringify(value).replace(/</g, '\\u003c');

/** Picks from all texts those that stand in the page's code. */
function textsIn(code, filipino) {
  const quoted = (text) => [JSON.stringify(text), `'${text.replaceAll("'", "\\'")}'`, `\`${text}\``];
  return Object.fromEntries(
    Object.entries(filipino).filter(([text]) => quoted(text).some((form) => code.includes(form))),
  );
}

const settings = () =>
  Object.fromEntries(Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_')));

async function buildPage(esbuild, name, app, development) {
  const { outputFiles } = await esbuild.build({
    ...common,
    entryPoints: [join(root, `apps/public/pages/${name}.tsx`)],
    outdir: 'out',
    format: 'iife',
    // A phone of ten years ago has at least these.
    target: ['chrome87', 'safari14.1'],
    jsx: 'automatic',
    jsxImportSource: 'preact',
    minify: !development,
    define: { 'process.env': JSON.stringify(settings()), TRADES: JSON.stringify(app.trades) },
  });
  const of = (kind) => outputFiles.find(({ path }) => path.endsWith(kind))?.text ?? '';
  const code = of('.js').replaceAll('</script', '<\\/script');
  // The page stands in one file: whoever has a slow line waits for one answer.
  return `<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover">
<meta name="referrer" content="no-referrer">
<meta name="robots" content="noindex">
<script>
// The line to the cloud is open by the time that the page has arrived.
(address => address && document.write('<link rel="preconnect" crossorigin href="' + encodeURI(address) + '">'))(
  (globalThis.__KORVEL_SETTINGS__ || {}).supabaseUrl || ${inScript(process.env.EXPO_PUBLIC_SUPABASE_URL ?? '')});
</script>
<title>Korvel</title>
<link rel="icon" href="/pages/logos/korvel.svg">
<link rel="apple-touch-icon" href="/assets/business/korvel.png">
<style>${of('.css')}</style>
</head>
<body>
<div id="page"><div class="opening" role="status" aria-label="Opening"></div></div>
<noscript>This page needs JavaScript. Please turn it on in your browser.</noscript>
<script>FILIPINO=${inScript(textsIn(code, app.filipino))}</script>
<script>${code}</script>
</body>
</html>
`;
}

/** Writes them into the folder "pages" of a web build. */
export async function buildPublicPages(folder, { development = false } = {}) {
  const esbuild = await import('esbuild');
  const app = await readApp(esbuild);
  const names = readdirSync(join(root, 'apps/public/pages')).map((file) => file.replace(/\.tsx$/, ''));
  const pages = await Promise.all(names.map((name) => buildPage(esbuild, name, app, development)));
  const out = join(folder, 'pages');
  for (const part of ['pictures', 'logos']) mkdirSync(join(out, part), { recursive: true });
  names.forEach((name, index) => {
    writeFileSync(join(out, `${name}.html`), pages[index]);
  });
  for (const [key, picture] of app.pictures) writeFileSync(join(out, 'pictures', `${key}.svg`), picture);
  for (const id of [...Object.keys(app.trades), 'korvel']) {
    writeFileSync(join(out, 'logos', `${id}.svg`), readFileSync(join(root, `assets/logos/${id}.svg`)));
  }
}

const types = { '.html': 'text/html; charset=utf-8', '.svg': 'image/svg+xml' };

/** Serves the public pages in development: builds them anew for each visit, which takes half a second. */
export async function servePublicPages({ url }, response) {
  const [path] = url.split('?', 1);
  const name = publicPageAt(path);
  const file = name ? `/pages/${name}.html` : path;
  const [, kind] = /^\/pages\/[\w/-]+(\.html|\.svg)$/.exec(file) ?? [];
  if (!kind) return false;
  const folder = join(cacheFolder, 'public-pages');
  try {
    if (kind === '.html' || !existsSync(join(folder, file)))
      await buildPublicPages(folder, { development: true });
    response.writeHead(200, { 'content-type': types[kind] }).end(readFileSync(join(folder, file)));
  } catch (error) {
    response.writeHead(500, { 'content-type': 'text/plain; charset=utf-8' }).end(String(error.message));
  }
  return true;
}
