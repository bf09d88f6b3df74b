// In Node each of these is its twin in platform/testing: real behaviour without a phone or a browser.
const twins = [
  'androidActivity',
  'appState',
  'authBrowser',
  'biometrics',
  'broadcast',
  'clipboard',
  'crypto',
  'files',
  'images',
  'keyValueStore',
  'lan',
  'links',
  'locale',
  'location',
  'nativeModules',
  'network',
  'notifications',
  'orientation',
  'print',
  'sealing',
  'secureStore',
  'share',
  'sqlite',
  'webPage',
];

// Those of Expo, which know no other package that comes in a module format of its own.
const [others, ...rest] = require('jest-expo/jest-preset').transformIgnorePatterns;
const transformIgnorePatterns = [others.replace('(?!(', '(?!(@noble|'), ...rest];

/** @type {import('jest').Config} */
module.exports = {
  preset: 'jest-expo',
  transformIgnorePatterns,
  moduleNameMapper: {
    [`^@/platform/[a-z]+/(${twins.join('|')})$`]: '<rootDir>/platform/testing/$1',
    // Node takes the icons in its own module format.
    '^lucide-react-native/icons/(.*)$': '<rootDir>/node_modules/lucide-react-native/dist/cjs/icons/$1.js',
  },
  testPathIgnorePatterns: ['/node_modules/', '<rootDir>/dist/', '<rootDir>/.cache/'],
  modulePathIgnorePatterns: ['<rootDir>/dist/', '<rootDir>/.cache/'],
  // Ends what hangs, and nothing that is only slow: a busy machine takes minutes for what a free one does in seconds.
  testTimeout: 120_000,
  setupFilesAfterEnv: ['<rootDir>/jest.setup.ts'],
};
