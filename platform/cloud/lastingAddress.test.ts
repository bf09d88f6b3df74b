import { fromLastingAddress, toLastingAddress } from './lastingAddress';

const mockPaths = { document: { uri: '' } };
jest.mock('expo-file-system', () => ({
  get Paths() {
    return mockPaths;
  },
}));

test('an iPhone finds a stored picture again after an update has moved the app', () => {
  mockPaths.document.uri = 'file:///Application/BEFORE/Documents/';
  const stored = toLastingAddress('file:///Application/BEFORE/Documents/pictures/logo.png');
  const elsewhere = toLastingAddress('https://shop.test/logo.png');
  mockPaths.document.uri = 'file:///Application/AFTER/Documents';
  expect(fromLastingAddress(stored)).toBe('file:///Application/AFTER/Documents/pictures/logo.png');
  expect(fromLastingAddress(elsewhere)).toBe('https://shop.test/logo.png');
});
