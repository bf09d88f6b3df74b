import type { NativeModuleSet } from '@/platform/device/nativeModules';
import { onReset } from './reset';

const none: NativeModuleSet = {
  businessModuleBrand: null,
  devicePerformance: null,
  keyStretching: null,
  kitchenOrderTone: null,
  receiptPrinter: null,
  selfUpdateInstaller: null,
};

/** A build without modules of its own; a test puts in what it needs. */
export const nativeModules: NativeModuleSet = { ...none };

onReset(() => {
  Object.assign(nativeModules, none);
});
