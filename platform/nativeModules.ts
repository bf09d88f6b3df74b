import { requireOptionalNativeModule } from 'expo';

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

export interface NativeModuleSet {
  businessModuleBrand: BusinessModuleBrand | null;
  devicePerformance: DevicePerformance | null;
  selfUpdateInstaller: SelfUpdateInstaller | null;
}

/** Modules of the app's own build; each is null in a build without it. */
export const nativeModules: NativeModuleSet = {
  businessModuleBrand: requireOptionalNativeModule<BusinessModuleBrand>('BusinessModuleBrand'),
  devicePerformance: requireOptionalNativeModule<DevicePerformance>('DevicePerformance'),
  selfUpdateInstaller: requireOptionalNativeModule<SelfUpdateInstaller>('SelfUpdateInstaller'),
};
