import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { HttpTimeoutError, request } from './http';

let server: Server;
let address: string;

beforeAll(async () => {
  server = createServer((asked, answer) => {
    answer.writeHead(asked.url === '/refused' ? 403 : 200, { 'content-type': 'application/json' });
    answer.write('{"received":');
    if (asked.url !== '/stuck') asked.on('data', () => undefined).on('end', () => answer.end('true}'));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

test('answers a refusal as well as a success, and tells a timeout from a cancellation', async () => {
  const refused = await request(`${address}/refused`, { method: 'POST', body: 'x' });
  expect([refused.status, await refused.json()]).toEqual([403, { received: true }]);

  // Stuck in the middle of the answer.
  await expect(request(`${address}/stuck`, { timeoutMs: 150 })).rejects.toBeInstanceOf(HttpTimeoutError);

  const cancelled = new AbortController();
  const waiting = request(`${address}/stuck`, { signal: cancelled.signal });
  cancelled.abort();
  await expect(waiting).rejects.toMatchObject({ name: 'AbortError' });
});
