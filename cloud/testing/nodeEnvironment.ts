import { TestEnvironment } from 'jest-environment-node';

const NAMES = [
  'fetch',
  'URL',
  'URLSearchParams',
  'FormData',
  'Blob',
  'Response',
  'Request',
  'Headers',
] as const;

/**
 * The preset for phones puts doubles in the place of what Node itself has. Tests that talk to a real server
 * need the real things, so these names cannot be replaced.
 */
export default class NodeEnvironment extends TestEnvironment {
  override async setup(): Promise<void> {
    await super.setup();
    for (const name of NAMES) {
      const value = Reflect.get(globalThis, name);
      Object.defineProperty(this.global, name, {
        configurable: false,
        get: () => value,
        set: () => undefined,
      });
    }
  }
}
