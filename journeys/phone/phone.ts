// A phone without a device: the app's own bundle runs in Node, with native modules that do what a story needs.
// Whatever this engine or these modules lack ends the app here as it would on a phone.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { runInThisContext } from 'node:vm';
import { becomePhoneEngine, node } from './engine';
import { EventEmitter, expoModules, SharedObject, turboModules } from './nativeModules';
import { createNetwork } from './network';
import { createScreen } from './screen';

export interface PhoneStart {
  bundle: string;
  /** What the phone keeps from one start to the next. */
  folder: string;
  /** The address that opened the app. */
  link?: string;
  settings?: object;
}

export interface Phone {
  /** Waits for a text or a name on the screen. */
  see(text: string): Promise<void>;
  press(label: string): Promise<void>;
  type(label: string, text: string): Promise<void>;
  /** Waits for a request whose method, address and content read so. */
  sent(request: RegExp): Promise<void>;
}

const patienceMs = 30_000;

export function startPhone({ bundle, folder, link, settings = {} }: PhoneStart): Phone {
  const failures: string[] = [];
  const fail = (error: unknown) => {
    const text = error instanceof Error ? `${error.stack}` : String(error);
    // The cloud's client writes down every lost connection.
    if (!text.includes('Network request failed')) failures.push(text);
  };
  node.process.on('uncaughtException', fail);
  node.process.on('unhandledRejection', fail);

  const callable = new Map<string, () => { emit(event: string, value: unknown): void }>();
  const network = createNetwork((event, answer) => {
    callable.get('RCTDeviceEventEmitter')?.().emit(event, answer);
  });
  const screen = createScreen();
  let isOpening = true;
  const modules: Record<string, object> = {
    ...turboModules(link),
    ...network.modules,
    NativeDOMCxx: screen.document,
  };
  const findModule = (name: string) => modules[name] ?? null;

  becomePhoneEngine({
    __KORVEL_SETTINGS__: settings,
    __turboModuleProxy: findModule,
    nativeModuleProxy: new Proxy({}, { get: (_target, name) => findModule(String(name)) }),
    nativeFabricUIManager: screen.fabric,
    nativeLoggingHook: (text: string, level: number) => level > 2 && fail(text),
    RN$registerCallableModule: (name: string, make: () => never) => callable.set(name, make),
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => null,
    RN$handleException: (error: unknown) => Boolean(fail(error)),
    expo: {
      EventEmitter,
      NativeModule: EventEmitter,
      SharedObject,
      SharedRef: SharedObject,
      uuidv4: randomUUID,
      getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
      modules: expoModules(folder, {
        ExpoSplashScreen: {
          hide() {
            isOpening = false;
          },
        },
        ExpoLinking: { getLinkingURL: () => link ?? null },
        ExpoWebBrowser: { openBrowserAsync: network.signInOnPage },
      }),
    },
  });
  runInThisContext(readFileSync(bundle, 'utf8'), { filename: 'main.bundle' });
  const { RN$AppRegistry } = globalThis as unknown as {
    RN$AppRegistry: { runApplication(name: string, start: object): void };
  };
  RN$AppRegistry.runApplication('main', { rootTag: 1, initialProps: {}, fabric: true });

  async function until(missing: string, isThere: () => boolean | Promise<boolean>) {
    const end = node.performance.now() + patienceMs;
    while (!(await isThere())) {
      if (failures.length > 0) throw new Error(`The app failed:\n${failures.join('\n')}`);
      if (node.performance.now() > end) {
        const shown = isOpening ? 'the start picture' : screen.read();
        throw new Error(`No ${missing}\n\nOn the screen:\n${shown}\n\nSent:\n${network.sent.join('\n')}`);
      }
      await new Promise((done) => node.setTimeout(done, 50));
    }
  }

  return {
    see: (text) => until(`"${text}"`, () => !isOpening && screen.read().includes(text)),
    press: (label) => until(`"${label}" to press`, () => screen.press(label)),
    type: (label, text) => until(`field "${label}"`, () => screen.type(label, text)),
    sent: (request) => until(`request ${request}`, () => network.sent.some((each) => request.test(each))),
  };
}
