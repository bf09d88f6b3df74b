import { requireOptionalNativeModule } from 'expo';
import type { ReceiptPrinter } from './receiptPrinter.types';

/** Fixes a build to one edition of the app. */
export interface BusinessModuleBrand {
  dedicatedModule?: string;
  dedicatedDeviceRole?: string;
  applicationId?: string;
  versionName?: string;
  versionCode?: number;
  setLauncherBrand?(verticalId: string): Promise<unknown>;
}

export interface DevicePerformance {
  getConstants?(): Readonly<Record<string, unknown>>;
  getProfile?(): Promise<Readonly<Record<string, unknown>>>;
}

export interface SelfUpdateInstaller {
  installVerifiedApk?(fileAddress: string): Promise<unknown>;
}

/** Makes hashes that take long, in hexadecimal. */
export interface KeyStretcher {
  pbkdf2Sha256(password: string, salt: string, rounds: number): Promise<string>;
}

export interface DeviceTone {
  uri: string;
  title: string;
}

/** The device's own sounds. */
export interface KitchenOrderTone {
  /** The device's own list, with the present tone chosen. Nothing for somebody who leaves it. */
  chooseTone(currentUri: string | null): Promise<DeviceTone | null>;
  /** Plays a tone. Without an address, it is the device's usual notification. */
  play(uri: string | null): Promise<boolean>;
}

export interface NativeModuleSet {
  businessModuleBrand: BusinessModuleBrand | null;
  devicePerformance: DevicePerformance | null;
  keyStretching: KeyStretcher | null;
  kitchenOrderTone: KitchenOrderTone | null;
  receiptPrinter: ReceiptPrinter | null;
  selfUpdateInstaller: SelfUpdateInstaller | null;
}

/** `npm run look -- … --printer 58mm` puts a printer beside the browser, and draws its paper. */
function printerOfLook(): ReceiptPrinter | null {
  // In this form, a build for people has no such printer in it.
  if (__DEV__ && '__korvelPaper' in globalThis) {
    const {
      SimulatedPrinter,
    }: typeof import('@/platform/testing/simulatedPrinter') = require('@/platform/testing/simulatedPrinter');
    const printer = new SimulatedPrinter();
    Object.assign(globalThis, { __korvelPaper: printer.draw });
    return printer;
  }
  return null;
}

/** Modules of the app's own build; each is null in a build without it. */
export const nativeModules: NativeModuleSet = {
  businessModuleBrand: requireOptionalNativeModule<BusinessModuleBrand>('BusinessModuleBrand'),
  devicePerformance: requireOptionalNativeModule<DevicePerformance>('DevicePerformance'),
  keyStretching: requireOptionalNativeModule<KeyStretcher>('KeyStretching'),
  kitchenOrderTone: requireOptionalNativeModule<KitchenOrderTone>('KitchenOrderTone'),
  receiptPrinter: requireOptionalNativeModule<ReceiptPrinter>('ReceiptPrinter') ?? printerOfLook(),
  selfUpdateInstaller: requireOptionalNativeModule<SelfUpdateInstaller>('SelfUpdateInstaller'),
};
