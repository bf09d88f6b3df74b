/*
 * Starts Node programs as children and sees that they end with this process. The set of running
 * children is shared: startChild adds to it, a child's exit removes it, and the stopping functions
 * go through what is left. Ending is asked for politely first and forced afterwards.
 */
import { spawn } from 'node:child_process';
import { root } from './machine.mjs';

/** Child processes that end with this one, whichever way it ends. */
const running = new Set();
let ending = false;

export function startChild(name, args, { env = {}, quiet = true, cwd = root } = {}) {
  const child = spawn(process.execPath, args, {
    cwd,
    env: { ...process.env, ...env },
    stdio: 'pipe',
  });
  const log = [];
  const take = (chunk) => {
    log.push(chunk.toString());
    // Keeps the last 400 chunks, which are not lines, so a long run does not fill the memory.
    if (log.length > 400) log.shift();
    if (!quiet) process.stdout.write(chunk);
  };
  child.stdout.on('data', take);
  child.stderr.on('data', take);
  running.add(child);
  const exited = new Promise((resolve) => {
    child.once('exit', (code) => {
      running.delete(child);
      resolve(code);
    });
  });
  return { name, child, exited, output: () => log.join('') };
}

export async function stopChildren() {
  ending = true;
  // A copy, since children leave the set as they exit.
  const all = [...running];
  for (const child of all) child.kill('SIGTERM');
  // Goes on when all have exited or after four seconds, whichever is first; whoever is still in
  // the set is then killed.
  await Promise.race([
    Promise.all(all.map((child) => new Promise((resolve) => child.once('exit', resolve)))),
    new Promise((resolve) => setTimeout(resolve, 4000)),
  ]);
  for (const child of running) child.kill('SIGKILL');
}

export const isEnding = () => ending;

export function stopOnSignals() {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.once(signal, async () => {
      await stopChildren();
      process.exit(signal === 'SIGINT' ? 0 : 143);
    });
  }
  // An exit handler cannot wait, so here children are killed at once.
  process.once('exit', () => {
    for (const child of running) child.kill('SIGKILL');
  });
}

/** Runs a program that starts others: it ends with them, and says by its exit code whether all went well. */
export async function runToEnd(work) {
  stopOnSignals();
  // Work that throws is printed and gives undefined, which ends in exit code 1.
  const isFine = await work().catch((error) => console.error(error));
  await stopChildren();
  process.exit(isFine ? 0 : 1);
}
