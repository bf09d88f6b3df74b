import { Buffer } from 'node:buffer';
import { createHash, pbkdf2Sync, randomBytes, randomFillSync, randomUUID } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createNativeSqlite } from '@/platform/testing/nativeSqlite';
import { node } from './engine';

// Stands in for the native code of the app's own build, as far as a story gets to it. Whatever else is called
// does nothing.

const nothing = () => undefined;
const listening = { addListener: nothing, removeListeners: nothing };
const window = { width: 390, height: 844, scale: 3, fontScale: 1 };

export class EventEmitter {
  private listeners = new Map<string, Set<(...event: unknown[]) => void>>();

  addListener(event: string, listener: (...event: unknown[]) => void) {
    const all = this.listeners.get(event) ?? new Set();
    this.listeners.set(event, all.add(listener));
    return { remove: () => void all.delete(listener) };
  }

  removeAllListeners(event: string) {
    this.listeners.delete(event);
  }

  emit(event: string, ...values: unknown[]) {
    for (const listener of this.listeners.get(event) ?? []) listener(...values);
  }
}

export class SharedObject extends EventEmitter {
  release() {}
}

/** A module that takes every call, and does something where a story needs it. */
function lenient(known: object): object {
  return new Proxy(known, {
    get(target, name) {
      if (name in target || typeof name === 'symbol' || name === 'then') return Reflect.get(target, name);
      return async () => undefined;
    },
  });
}

const everythingIsOff = new Proxy({}, { get: () => (tell: (isOn: boolean) => void) => tell(false) });

const animations = lenient({
  startAnimatingNode: (_id: number, _node: number, _config: object, tell: (end: object) => void) =>
    node.setTimeout(() => tell({ finished: true }), 20),
});

/** React Native's own modules, of both systems. */
export const turboModules = (link: string | undefined): Record<string, object> => ({
  PlatformConstants: {
    getConstants: () => ({
      reactNativeVersion: { major: 0, minor: 86, patch: 3 },
      Version: 34,
      osVersion: '18.0',
      interfaceIdiom: 'phone',
    }),
  },
  DeviceInfo: {
    getConstants: () => ({ Dimensions: { window, screen: window }, isEdgeToEdge: true }),
  },
  SourceCode: { getConstants: () => ({ scriptURL: 'assets://index.android.bundle' }) },
  AppState: {
    getConstants: () => ({ initialAppState: 'active' }),
    getCurrentAppState: (tell: (state: object) => void) => tell({ app_state: 'active' }),
    ...listening,
  },
  StatusBarManager: lenient({ getConstants: () => ({ HEIGHT: 24 }) }),
  Appearance: { getColorScheme: () => 'light', setColorScheme: nothing, ...listening },
  I18nManager: { getConstants: () => ({ isRTL: false, doLeftAndRightSwapInRTL: true }) },
  AccessibilityInfo: everythingIsOff,
  AccessibilityManager: everythingIsOff,
  NativeReactNativeFeatureFlagsCxx: new Proxy({}, { get: () => () => false }),
  NativeMicrotasksCxx: { queueMicrotask: node.queueMicrotask },
  NativeIdleCallbacksCxx: {
    requestIdleCallback: (work: (deadline: object) => void) =>
      node.setTimeout(() => work({ didTimeout: false, timeRemaining: () => 40 }), 5),
    cancelIdleCallback: (timer: NodeJS.Timeout) => node.clearTimeout(timer),
  },
  NativeAnimatedModule: animations,
  NativeAnimatedTurboModule: animations,
  IntentAndroid: { getInitialURL: async () => link ?? null },
  LinkingManager: { getInitialURL: async () => link ?? null, ...listening },
  SettingsManager: { getConstants: () => ({ settings: {} }) },
  DialogManagerAndroid: { getConstants: () => ({}) },
  ImageLoader: lenient({ getSize: async () => [100, 100] }),
  RNCSafeAreaContext: { getConstants: () => ({}) },
  RNGestureHandlerModule: lenient({}),
  WorkletsModule: { installTurboModule: () => true },
  ReanimatedModule: { installTurboModule: () => true, ...listening },
  ...Object.fromEntries(
    `UIManager SegmentFetcher Clipboard ToastAndroid Vibration ShareModule SoundManager KeyboardObserver DeviceEventManager
     RNSModule RNSVGRenderableModule RNSVGSvgViewModule ExceptionsManager AlertManager ActionSheetManager`
      .split(/\s+/)
      .map((name) => [name, lenient({ ...listening })]),
  ),
});

function createSecureStore(folder: string) {
  const file = join(folder, 'secrets.json');
  const secrets: Record<string, string> = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {};
  const save = () => writeFileSync(file, JSON.stringify(secrets));
  return {
    WHEN_UNLOCKED_THIS_DEVICE_ONLY: 'this device, unlocked',
    getValueWithKeyAsync: async (name: string) => secrets[name] ?? null,
    async setValueWithKeyAsync(value: string, name: string, options: { keychainAccessible?: string }) {
      if (Buffer.byteLength(value) > 2048) throw new Error(`${name} is too long for a phone's secure store.`);
      if (options.keychainAccessible !== 'this device, unlocked')
        throw new Error(`${name} may leave the phone.`);
      secrets[name] = value;
      save();
    },
    async deleteValueWithKeyAsync(name: string) {
      delete secrets[name];
      save();
    },
  };
}

const cryptography = {
  randomUUID,
  getRandomBytes: (count: number) => new Uint8Array(randomBytes(count)),
  getRandomValues: (values: Uint8Array) => void randomFillSync(values),
  digest(_algorithm: string, digest: Uint8Array, bytes: Uint8Array) {
    digest.set(createHash('sha256').update(bytes).digest());
  },
};

/** Packages ask these what they can do. */
const exact = new Set(['ExpoCrypto', 'ExpoSQLite', 'ExpoSecureStore']);

/** The modules of the Expo packages, each under the name that its package asks for. */
export function expoModules(folder: string, ofThePhone: Readonly<Record<string, object>>): object {
  const known: Record<string, object> = {
    ExponentConstants: {
      executionEnvironment: 'bare',
      manifest: JSON.stringify(JSON.parse(readFileSync(join(__dirname, '../../app.json'), 'utf8')).expo),
    },
    ExpoSQLite: createNativeSqlite(folder),
    ExpoSecureStore: createSecureStore(folder),
    ExpoCrypto: cryptography,
    KeyStretching: {
      pbkdf2Sha256: async (password: string, salt: string, rounds: number) =>
        pbkdf2Sync(password, salt, rounds, 32, 'sha256').toString('hex'),
    },
    ExpoLocalization: { getLocales: () => [{ languageTag: 'en-US' }], getCalendars: () => [{}] },
    ExpoNetwork: { getNetworkStateAsync: async () => ({ isConnected: true, isInternetReachable: true }) },
    ExpoFontLoader: { getLoadedFonts: () => [] },
    ...ofThePhone,
  };
  // Classes that packages extend while they load.
  const classes = `ExpoCryptoAES.EncryptionKey ExpoCryptoAES.SealedData ExpoUI.ObservableState ExpoUI.WorkletCallback
    FileSystem.FileSystemFile FileSystem.FileSystemDirectory FileSystem.FileSystemUploadTask
    FileSystem.FileSystemDownloadTask FileSystem.FileSystemWatcher ExpoFetchModule.NativeResponse`;
  for (const [module = '', name = ''] of classes.split(/\s+/).map((path) => path.split('.'))) {
    known[module] = { ...known[module], [name]: class extends SharedObject {} };
  }
  const absent =
    /^(ExpoGo|ExpoUpdates|ExpoFontUtils|Native.*|BusinessModuleBrand|DevicePerformance|SelfUpdate.*)$/;
  const modules = new Map<string, object>();
  return new Proxy(
    {},
    {
      get(_target, name) {
        if (typeof name === 'symbol' || absent.test(name)) return undefined;
        const module = modules.get(name) ?? Object.assign(new EventEmitter(), known[name]);
        modules.set(name, module);
        return exact.has(name) ? module : lenient(module);
      },
    },
  );
}
