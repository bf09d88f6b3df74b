import { createReadStream, existsSync, readFileSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import { extname, join, normalize, sep } from 'node:path';
import { pipeline } from 'node:stream';
import { brotliCompressSync, gzipSync, constants as zlib } from 'node:zlib';
import { publicPageAt } from './publicPages.mjs';

const types = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.woff2': 'font/woff2',
};
const text = new Set(['.css', '.html', '.js', '.json', '.map', '.svg', '.wasm', '.webmanifest']);
export const isText = (path) => text.has(extname(path));

const packs = ({ headers }) => /\bgzip\b/.test(headers['accept-encoding'] ?? '');
const packsSmaller = ({ headers }) => /\bbr\b/.test(headers['accept-encoding'] ?? '');
/** A seventh smaller, and not much slower than the other. */
const packSmaller = (bytes) =>
  brotliCompressSync(bytes, {
    params: { [zlib.BROTLI_PARAM_QUALITY]: 9, [zlib.BROTLI_PARAM_SIZE_HINT]: bytes.length },
  });

/** Null for an address that reads as none: whoever is in the same network may ask for anything. */
function pathOf(address) {
  try {
    return decodeURIComponent(address.split(/[?#]/, 1)[0]);
  } catch {
    return null;
  }
}

/**
 * A stranger's page can give its own name the address of this machine, and would read the settings as its own. It has no
 * way to do so with a number for a name.
 */
const isStrangersName = (host = '') => !/^(localhost|[\d.]+|\[[\da-f:.]+\])(:\d+)?$/i.test(host);

/**
 * Serves a web build. The page learns its cloud from the server that hands it out, so that one build
 * serves every cloud: the settings stand in the page before the app's own code runs. Without a port any free
 * one is taken, for this machine alone.
 */
export function serveWeb({ folder, port = 0, settings = {} }) {
  const compressed = new Map();
  const inject = `<script>globalThis.__KORVEL_SETTINGS__=${JSON.stringify(settings).replace(/</g, '\\u003c')}</script>`;
  const page = ({ host }, file) =>
    readFileSync(file, 'utf8').replace('<head>', `<head>${isStrangersName(host) ? '' : inject}`);

  const server = createServer((request, response) => {
    const path = pathOf(request.url ?? '/');
    if (path === null) {
      response.writeHead(400, { 'content-type': 'text/plain' }).end('Bad request');
      return;
    }
    const file = normalize(join(folder, path));
    const inside = file === folder || file.startsWith(folder + sep);
    const found =
      inside && !path.endsWith('/') && path !== '/index.html' && existsSync(file) && statSync(file).isFile();
    if (!found || extname(path) === '.html') {
      const name = publicPageAt(path);
      // A link from a message may end in the full stop of its sentence.
      if (!found && extname(path) && !name && path !== '/index.html') {
        response.writeHead(404, { 'content-type': 'text/plain' }).end('Not found');
        return;
      }
      const headers = { 'content-type': types['.html'], 'cache-control': 'no-cache' };
      const html = page(
        request.headers,
        found ? file : join(folder, name ? `pages/${name}.html` : 'index.html'),
      );
      if (packs(request))
        response.writeHead(200, { ...headers, 'content-encoding': 'gzip' }).end(gzipSync(html));
      else response.writeHead(200, headers).end(html);
      return;
    }
    const kind = extname(file);
    const headers = {
      'content-type': types[kind] ?? 'application/octet-stream',
      // Some names carry a digest of their content; a picture without one may be another with the next build.
      'cache-control': /[.-][\da-f]{32}\b/.test(path)
        ? 'public, max-age=31536000, immutable'
        : kind === '.png'
          ? 'public, max-age=600'
          : 'no-cache',
    };
    const [coding, pack] = packsSmaller(request) ? ['br', packSmaller] : ['gzip', gzipSync];
    if (isText(file) && (packs(request) || coding === 'br')) {
      const key = `${coding} ${file}`;
      // A build of the app brings its files packed: see webBuild.mjs.
      const isPacked = coding === 'br' && existsSync(`${file}.br`);
      if (!compressed.has(key)) {
        compressed.set(key, isPacked ? readFileSync(`${file}.br`) : pack(readFileSync(file)));
      }
      response.writeHead(200, { ...headers, 'content-encoding': coding }).end(compressed.get(key));
      return;
    }
    response.writeHead(200, headers);
    // A visitor who leaves in the middle of a file is no failure.
    pipeline(createReadStream(file), response, () => undefined);
  });
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, port ? '0.0.0.0' : '127.0.0.1', () =>
      resolve({
        url: `http://localhost:${server.address().port}`,
        close() {
          server.closeAllConnections();
          server.close();
        },
      }),
    );
  });
}
