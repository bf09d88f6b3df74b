import { spawnSync } from 'node:child_process';
import { createServer, type Server } from 'node:net';
import { join } from 'node:path';

const oldNode = "data:text/javascript,Object.defineProperty(process.versions,'node',{value:'18.20.1'})";

let holder: Server;
let taken = '';

beforeAll(async () => {
  holder = createServer();
  await new Promise<void>((done) => holder.listen(0, done));
  taken = String((holder.address() as { port: number }).port);
});
afterAll(() => holder.close());

/** What a command says before it ends by itself. */
function run(command: string, env: Record<string, string | undefined>, ...options: string[]) {
  const { status, stderr } = spawnSync(process.execPath, [...options, join(__dirname, command)], {
    env: { ...process.env, ...env },
    encoding: 'utf8',
    timeout: 20_000,
  });
  return { status, says: stderr.trim() };
}

test.each([
  ['a port in use', () => run('start.mjs', { PORT: taken }), /^Port \d+ \(the app\) is in use\. Close .*\.$/],
  [
    'one port for two programs',
    () => run('start.mjs', { PORT: '18470', CLOUD_PORT: '18470' }),
    /^Port 18470 \(the local cloud\) is in use\. .* choose another: CLOUD_PORT=18471 npm start\.$/,
  ],
  ['a port that is none', () => run('start.mjs', { PORT: 'http' }), /^PORT is a number .* Choose another\.$/],
  ['an old Node', () => run('start.mjs', {}, '--import', oldNode), /^Korvel needs Node .* try again\.$/],
  // Elsewhere browsers have usual places, where one may well be.
  ...(process.platform === 'linux'
    ? [
        [
          'no browser',
          () => run('test.mjs', { PATH: '', CHROME_PATH: '' }),
          /^No Chrome .* try again\.$/,
        ] as const,
      ]
    : []),
])('%s ends a command with one sentence that says what to do', (_name, start, sentence) => {
  expect(start()).toEqual({ status: 1, says: expect.stringMatching(sentence) });
});
