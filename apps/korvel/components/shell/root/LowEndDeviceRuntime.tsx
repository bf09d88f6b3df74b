import { useEffect } from 'react';
import { releaseRebuildableStorage } from '@/apps/korvel/offline/store/storagePressure';
import { performanceCacheRegistry } from '@/apps/korvel/services/shell/performanceCacheRegistry';
import { appState } from '@/platform/app/appState';
import { devicePerformanceService } from '@/ui/runtime/devicePerformance';

const scarceStorageBytes = 1024 ** 3;

async function refreshAndRecoverStorage(): Promise<void> {
  try {
    const { source, freeStorageBytes } = await devicePerformanceService.refresh();
    if (source === 'android' && freeStorageBytes !== null && freeStorageBytes < scarceStorageBytes) {
      await releaseRebuildableStorage();
    }
  } catch {
    // The next return to the app tries again.
  }
}

/** Keeps weak phones usable: measures them anew on every return and gives back what can be rebuilt. */
export function LowEndDeviceRuntime() {
  useEffect(() => {
    void refreshAndRecoverStorage();
    return appState.subscribe((state) => {
      if (state === 'active') void refreshAndRecoverStorage();
      if (state === 'background') void performanceCacheRegistry.releaseAll();
    });
  }, []);
  return null;
}
