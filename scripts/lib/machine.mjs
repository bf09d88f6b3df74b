// Tells the commands what they need to know of the machine before any package is installed: plain Node only.
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { accessSync, constants, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(dirname(fileURLToPath(import.meta.url))));
export const cacheFolder = join(root, '.cache');

/** An end that the reader can do something about: one sentence, no stack. */
export class PlainError extends Error {}

export function exitPlainly(error) {
  console.error(error instanceof PlainError ? `\n${error.message}` : error);
  process.exit(1);
}

export function requireNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    throw new PlainError(
      `Korvel needs Node 20.19 or later; this is ${process.versions.node}. Install a newer Node and try again.`,
    );
  }
}

export function requireWriteAccess() {
  try {
    accessSync(root, constants.W_OK);
    mkdirSync(cacheFolder, { recursive: true });
    accessSync(cacheFolder, constants.W_OK);
  } catch {
    throw new PlainError(
      `Korvel cannot write in ${root}. Give your user write access to that folder, or clone it somewhere else.`,
    );
  }
}

/** The port that the environment names, or the usual one. */
export function readPort(name, usual) {
  const port = Number(process.env[name] || usual);
  if (Number.isInteger(port) && port > 0 && port < 65_536) return port;
  throw new PlainError(`${name} is a number from 1 to 65535, not "${process.env[name]}". Choose another.`);
}

const taken = new Set();

/** Fails where a port is in use, or was asked for by another purpose. */
export async function requireFreePort(port, purpose, option) {
  const refusal = await new Promise((resolve) => {
    const probe = createServer();
    probe.once('error', ({ code }) => resolve(code));
    probe.listen(port, () => probe.close(() => resolve(taken.has(port) ? 'EADDRINUSE' : null)));
  });
  taken.add(port);
  if (refusal === 'EACCES') {
    throw new PlainError(`Port ${port} (${purpose}) is only for administrators. Choose another: ${option}.`);
  }
  if (refusal) {
    throw new PlainError(
      `Port ${port} (${purpose}) is in use. Close the program that holds it, or choose another: ${option}.`,
    );
  }
}

export function findBrowser() {
  const named = process.env.CHROME_PATH;
  if (named && existsSync(named)) return named;
  const names = [
    'chromium',
    'chromium-browser',
    'google-chrome',
    'google-chrome-stable',
    'chrome',
    'chrome.exe',
  ];
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) if (existsSync(join(folder, name))) return join(folder, name);
  }
  const usual = [
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  ].find(existsSync);
  if (usual) return usual;
  throw new PlainError(
    'No Chrome or Chromium was found. Install one, or name its program in CHROME_PATH, and try again.',
  );
}

export function run(command, args, options = {}) {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, {
      cwd: root,
      stdio: 'inherit',
      shell: process.platform === 'win32',
      ...options,
    });
    const end = () => child.kill();
    process.once('exit', end);
    child.once('error', reject);
    child.once('exit', (code, signal) => {
      process.off('exit', end);
      // The system ends a program that takes the last memory, without a word of the program's own.
      if (signal === 'SIGKILL')
        console.error('This machine ran out of memory: close other programs, and try again.');
      resolve(code ?? (signal ? 1 : 0));
    });
  });
}

/** Installs the locked packages when none are there or the lock file has changed since. */
export async function installWhatIsMissing() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  const stamp = join(root, 'node_modules', '.korvel-lock');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return;
  console.log('Installing what Korvel needs (once) …');
  const code = await run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
  if (code !== 0) {
    throw new PlainError(
      'The packages could not be installed. Check the network connection, then try again.',
    );
  }
  writeFileSync(stamp, lock);
}

/** The program file of an installed package's command, run with this same Node. */
export const bin = (packagePath) => join(root, 'node_modules', ...packagePath.split('/'));
