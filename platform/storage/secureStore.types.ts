/**
 * Sets out what a store of named secrets offers, and the error for a device that can't keep any.
 */
export interface SecureStore {
  isAvailable(): Promise<boolean>;
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}

export class SecureStoreUnavailableError extends Error {
  override name = 'SecureStoreUnavailableError';

  constructor() {
    super('This device has no secure place to keep secrets.');
  }
}
