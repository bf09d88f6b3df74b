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

interface BadInput {
  input: string;
  command: string;
  env?: () => Record<string, string>;
  options?: string[];
  sentence: RegExp;
}

const cases: BadInput[] = [
  {
    input: 'a port in use',
    command: 'start.mjs',
    env: () => ({ PORT: taken }),
    sentence: /^Port \d+ \(the app\) is in use\. Close .*\.$/,
  },
  {
    input: 'one port for two programs',
    command: 'start.mjs',
    env: () => ({ PORT: '18470', CLOUD_PORT: '18470' }),
    sentence: /^Port 18470 \(the local cloud\) is in use\. .* choose another: CLOUD_PORT=18471 npm start\.$/,
  },
  {
    input: 'a port that is none',
    command: 'start.mjs',
    env: () => ({ PORT: 'http' }),
    sentence: /^PORT is a number .* Choose another\.$/,
  },
  {
    input: 'an old Node',
    command: 'start.mjs',
    options: ['--import', oldNode],
    sentence: /^Korvel needs Node .* try again\.$/,
  },
];

// Elsewhere browsers have usual places, where one may well be.
if (process.platform === 'linux') {
  cases.push({
    input: 'no browser',
    command: 'test.mjs',
    env: () => ({ PATH: '', CHROME_PATH: '' }),
    sentence: /^No Chrome .* try again\.$/,
  });
}

test.each(cases)(
  '$input ends a command with one sentence that says what to do',
  ({ command, env = () => ({}), options = [], sentence }) => {
    const { status, stderr } = spawnSync(process.execPath, [...options, join(__dirname, command)], {
      env: { ...process.env, ...env() },
      encoding: 'utf8',
      timeout: 20_000,
    });
    expect({ status, says: stderr.trim() }).toEqual({ status: 1, says: expect.stringMatching(sentence) });
  },
);
