/*
 * Keeps secrets in a map behind the same splitting layer the app uses, with a switch that makes
 * the store unavailable. While it is off, reading gives null, removing does nothing and only
 * storing throws. What was stored before stays and can be read once it is on again.
 */
import { createSecretParts } from '@/platform/storage/secretParts';
import { type SecureStore, SecureStoreUnavailableError } from '@/platform/storage/secureStore.types';
import { onReset } from './reset';

export { type SecureStore, SecureStoreUnavailableError } from '@/platform/storage/secureStore.types';

let places = new Map<string, string>();
let available = true;

onReset(() => {
  places = new Map();
  available = true;
});

const parts = createSecretParts({
  // Looks up the map at each call, because a reset puts a new one in its place.
  getItem: async (name) => places.get(name) ?? null,
  setItem: async (name, value) => {
    places.set(name, value);
  },
  deleteItem: async (name) => {
    places.delete(name);
  },
});

export const secureStore: SecureStore = {
  isAvailable: async () => available,
  getItem: async (key) => (available ? parts.getItem(key) : null),
  async setItem(key, value) {
    if (!available) throw new SecureStoreUnavailableError();
    await parts.setItem(key, value);
  },
  async removeItem(key) {
    if (available) await parts.removeItem(key);
  },
};

export const testSecureStore = {
  /** Without a secure store it is as in a browser: nothing is there and nothing can be stored. */
  setAvailable(value: boolean): void {
    available = value;
  },
};
