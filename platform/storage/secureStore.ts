import * as SecureStorage from 'expo-secure-store';
import { createSecretParts } from './secretParts';
import type { SecureStore } from './secureStore.types';

export { type SecureStore, SecureStoreUnavailableError } from './secureStore.types';

const options: SecureStorage.SecureStoreOptions = {
  keychainAccessible: SecureStorage.WHEN_UNLOCKED_THIS_DEVICE_ONLY,
};

/** Android loses the key to a secret now and then. The secret is gone with it, and another may take its place. */
const isLost = (error: unknown) => error instanceof Error && 'code' in error && error.code === 'ERR_DECRYPT';

async function readSecret(name: string): Promise<string | null> {
  const read = () => SecureStorage.getItemAsync(name, options);
  try {
    // A phone's keystore also fails when it is merely busy: a second try tells.
    return await read().catch(read);
  } catch (error) {
    if (isLost(error)) return null;
    throw error;
  }
}

export const secureStore: SecureStore = {
  isAvailable: () => SecureStorage.isAvailableAsync(),
  ...createSecretParts({
    getItem: readSecret,
    setItem: (name, value) => SecureStorage.setItemAsync(name, value, options),
    deleteItem: (name) => SecureStorage.deleteItemAsync(name, options),
  }),
};
