/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { createHash, createHmac, randomUUID } from 'node:crypto';
import { openShop, type Shop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

let cloud: TestCloud;
let shop: Shop;

beforeAll(async () => {
  cloud = await TestCloud.start();
  shop = await openShop(cloud);
});
afterAll(() => cloud.stop());

interface Keys {
  error?: string;
  id: string;
  seat: string;
  secret: string;
  others: Array<{ id: string; seat: string; key: string | null }>;
  word: Record<string, { text: string; mac: string }>;
}

/**
 * Registers a till under a fresh id and secret. The registration carries only the SHA-256 of the
 * id and secret joined by a colon, while keys later sends the secret itself.
 */
async function connectTill() {
  const [id, secret] = [randomUUID(), randomUUID()];
  await shop.device
    .rpc('korvel_connect_till', {
      p_till_id: id,
      p_branch_id: shop.branch,
      p_device_id: randomUUID(),
      p_device_name: 'Tablet',
      p_secret_hash: createHash('sha256').update(`${id}:${secret}`).digest('hex'),
    })
    .throwOnError();
  const keys = async (as: string = secret): Promise<Keys> => {
    const body = { action: 'relayKeys', tillId: id, secret: as };
    const { data, error } = await cloud.device().functions.invoke('korvel-till', { body });
    // A refusal carries its response in error.context, so reading that body lets a test compare
    // the error like any other answer.
    return error ? error.context.json() : data;
  };
  return { id, keys };
}

const hmac = (text: string, secret: string) => createHmac('sha256', secret).update(text).digest('hex');

test('every two devices of a branch have a key of their own until one is removed, and the others hear of that', async () => {
  const [counter, kitchen] = [await connectTill(), await connectTill()];
  const first = await counter.keys();
  const second = await kitchen.keys();
  // The kitchen's key for the counter is an HMAC over the kitchen's own id and seat under the
  // counter's secret, so the counter can work out the same key without being sent it.
  expect(second.others).toEqual([
    { id: first.id, seat: 'cashier_pos', key: hmac(`${second.id} ${second.seat}`, first.secret) },
  ]);
  // Seen from the counter's side the same pair has the key null: only the kitchen is handed it.
  expect((await counter.keys()).others).toEqual([{ id: second.id, seat: 'cashier_pos', key: null }]);
  expect(await kitchen.keys('guess')).toEqual({ error: 'till_unknown' });

  await shop.device.rpc('korvel_disconnect_till', { p_till_id: kitchen.id }).throwOnError();
  expect(await kitchen.keys()).toEqual({ error: 'till_disconnected' });
  const { others, word } = await counter.keys();
  const said = word[first.id];
  expect(others).toEqual([]);
  expect(JSON.parse(said?.text ?? '').removed).toEqual([second.id]);
  // The MAC covers the exact text received, so it is checked against that string and not against
  // JSON written out anew.
  expect(said?.mac).toBe(hmac(said?.text ?? '', first.secret));
});
