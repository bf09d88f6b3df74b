import { type SecureStore, SecureStoreUnavailableError } from './secureStore.types';

export { type SecureStore, SecureStoreUnavailableError } from './secureStore.types';

/** Whatever a page can read, every script in it can read: a browser has no safe place. */
export const secureStore: SecureStore = {
  isAvailable: async () => false,
  getItem: async () => null,
  setItem: async () => {
    throw new SecureStoreUnavailableError();
  },
  removeItem: async () => undefined,
};
