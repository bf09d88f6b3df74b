import { useSyncExternalStore } from 'react';
import { nativeModules } from '@/platform/device/nativeModules';

export interface DevicePerformanceProfile {
  /** Screens draw less in the "smooth" tier. */
  tier: 'smooth' | 'balanced';
  totalMemoryBytes: number | null;
  availableMemoryBytes: number | null;
  freeStorageBytes: number | null;
  memoryClassMb: number | null;
  isLowMemoryDevice: boolean;
  systemLowMemory: boolean;
  source: 'android' | 'fallback';
  measuredAt: string;
}

type Measurement = Readonly<Record<string, unknown>>;

const lowMemoryBytes = 3 * 1024 ** 3;

function readAmount(value: unknown): number | null {
  if (value === null || value === undefined || value === '' || typeof value === 'boolean') return null;
  const amount = Number(value);
  return Number.isFinite(amount) && amount >= 0 ? amount : null;
}

function toProfile(
  measured: Measurement,
  source: DevicePerformanceProfile['source'],
): DevicePerformanceProfile {
  const totalMemoryBytes = readAmount(measured.totalMemoryBytes);
  const systemLowMemory = measured.systemLowMemory === true;
  const isLowMemoryDevice =
    measured.isLowRamDevice === true ||
    systemLowMemory ||
    (totalMemoryBytes !== null && totalMemoryBytes > 0 && totalMemoryBytes <= lowMemoryBytes);
  return {
    tier: isLowMemoryDevice ? 'smooth' : 'balanced',
    totalMemoryBytes,
    availableMemoryBytes: readAmount(measured.availableMemoryBytes),
    freeStorageBytes: readAmount(measured.freeStorageBytes),
    memoryClassMb: readAmount(measured.memoryClassMb),
    isLowMemoryDevice,
    systemLowMemory,
    source,
    measuredAt: new Date().toISOString(),
  };
}

function measureAtStart(): DevicePerformanceProfile {
  const native = nativeModules.devicePerformance;
  return toProfile(native?.getConstants?.() ?? {}, native ? 'android' : 'fallback');
}

let profile = measureAtStart();
const subscribers = new Set<(profile: DevicePerformanceProfile) => void>();

function tell(subscriber: (profile: DevicePerformanceProfile) => void) {
  try {
    subscriber(profile);
  } catch {
    // A listener that fails must not keep the others from hearing.
  }
}

export const devicePerformanceService = {
  getSnapshot: (): DevicePerformanceProfile => profile,

  async refresh(): Promise<DevicePerformanceProfile> {
    const measured = await Promise.resolve()
      .then(() => nativeModules.devicePerformance?.getProfile?.())
      .catch(() => null);
    if (measured) {
      profile = toProfile(measured, 'android');
      for (const subscriber of [...subscribers]) tell(subscriber);
    }
    return profile;
  },

  subscribe(subscriber: (profile: DevicePerformanceProfile) => void): () => void {
    subscribers.add(subscriber);
    tell(subscriber);
    return () => {
      subscribers.delete(subscriber);
    };
  },
};

export function useDevicePerformanceProfile(): DevicePerformanceProfile {
  return useSyncExternalStore(
    devicePerformanceService.subscribe,
    devicePerformanceService.getSnapshot,
    devicePerformanceService.getSnapshot,
  );
}
