// Phones and browsers have sockets of their own; Node has them from version 22 on.
if (!('WebSocket' in globalThis)) {
  Object.defineProperty(globalThis, 'WebSocket', { configurable: true, get: () => require('ws') });
}

// Expo puts the phone's own fetch here, which has no phone to ask; requests of a test go out through Node.
const { originalfetch } = globalThis as { originalfetch?: typeof fetch };
if (originalfetch) globalThis.fetch = originalfetch;

// Asked for anew before each test: a test may have reset the modules.
beforeEach(() => {
  const {
    resetTestPlatform,
  }: typeof import('@/platform/testing/reset') = require('@/platform/testing/reset');
  const {
    forgetAllStores,
  }: typeof import('@/apps/korvel/offline/store/storeRegistry') = require('@/apps/korvel/offline/store/storeRegistry');
  resetTestPlatform();
  forgetAllStores();
});
