import { createHmac, pbkdf2Sync, randomBytes } from 'node:crypto';
import { hmacSha256Hex, sha256Hex } from '@/platform/values/crypto';
import { createDigests } from './digests';
import { plainHashes } from './hashes';

// Known digests, not Node's: a mistake in the text's encoding would be in both.
test.each([
  ['', 'e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855'],
  ['abc', 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad'],
  ['a'.repeat(1_000_000), 'cdc76e5c9914fb9281a1c7e284d73e67f1809a48a497200e046d39ccc7112cd0'],
])('the SHA-256 of a text (%#)', async (text, digest) => {
  expect(await sha256Hex(text)).toBe(digest);
});

test('signs and stretches as every other implementation does, at all lengths around a block', async () => {
  for (const length of [0, 1, 55, 56, 63, 64, 65, 119, 120, 200]) {
    const key = new Uint8Array(randomBytes(length));
    const message = 'ñ'.repeat(length);
    const expected = createHmac('sha256', key).update(message).digest('hex');
    expect(await hmacSha256Hex(key, message)).toBe(expected);
  }
  const { stretch } = createDigests(plainHashes);
  const expected = pbkdf2Sync('pásswörd', 'salt', 1000, 32, 'sha256').toString('hex');
  expect(await stretch('pásswörd', 'salt', 1000)).toBe(expected);
});
