import * as SecureStorage from 'expo-secure-store';
import { createSecretParts } from './secretParts';
import type { SecureStore } from './secureStore.types';

export { type SecureStore, SecureStoreUnavailableError } from './secureStore.types';

const options: SecureStorage.SecureStoreOptions = {
  keychainAccessible: SecureStorage.WHEN_UNLOCKED_THIS_DEVICE_ONLY,
};

export const secureStore: SecureStore = {
  isAvailable: () => SecureStorage.isAvailableAsync(),
  ...createSecretParts({
    getItem: (name) => SecureStorage.getItemAsync(name, options),
    setItem: (name, value) => SecureStorage.setItemAsync(name, value, options),
    deleteItem: (name) => SecureStorage.deleteItemAsync(name, options),
  }),
};
