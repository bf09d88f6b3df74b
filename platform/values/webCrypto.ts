import { digest, getRandomValues, randomUUID } from 'expo-crypto';

// Without the web's names for these the cloud's client sends the secret of a sign-in as it is, and makes it from
// numbers that can be guessed. It also takes them for a sign that signatures can be checked here, which a phone cannot:
// not finding "subtle" by name, it asks the cloud instead.
globalThis.crypto ??= new Proxy({ getRandomValues, randomUUID, subtle: { digest } } as unknown as Crypto, {
  has: (names, name) => name !== 'subtle' && name in names,
});
