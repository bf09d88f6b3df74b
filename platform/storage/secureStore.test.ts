/*
 * Checks what a failed read on the phone leads to: a second try, then null for a lost key or the
 * error itself for another failure. The native module is mocked, so values carry the "=" that
 * marks a short secret.
 */
import type { SecureStore } from './secureStore.types';

const mockGetItem = jest.fn();
const mockSetItem = jest.fn();
jest.mock('expo-secure-store', () => ({ getItemAsync: mockGetItem, setItemAsync: mockSetItem }));
// The store is loaded by its file, not by the name that stands for its twin in tests.
const { secureStore }: { secureStore: SecureStore } = require('./secureStore');

const failure = (code: string) => Object.assign(new Error(code), { code });

test('a secret that the phone has lost the key to is gone, and can be stored anew', async () => {
  mockGetItem.mockRejectedValueOnce(failure('ERR_DECRYPT')).mockResolvedValueOnce('=here all along');
  expect(await secureStore.getItem('session')).toBe('here all along');
  // Every read fails from here on, also the one that a write makes first to find old parts.
  mockGetItem.mockRejectedValue(failure('ERR_DECRYPT'));
  expect(await secureStore.getItem('session')).toBeNull();
  await secureStore.setItem('session', 'new');
  expect(mockSetItem).toHaveBeenCalledWith('session', '=new', expect.anything());

  mockGetItem.mockRejectedValue(failure('ERR_KEY_CHAIN'));
  await expect(secureStore.getItem('session')).rejects.toThrow('ERR_KEY_CHAIN');
});
