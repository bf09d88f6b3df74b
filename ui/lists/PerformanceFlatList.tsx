/*
 * Wraps FlatList and fits its rendering workload to the device. The performance tier decides
 * whether the caller's batch and window sizes are taken as given or capped, and everything else is
 * passed straight through.
 */
import type { Ref } from 'react';
import { FlatList, type FlatListProps } from 'react-native';
import { useDevicePerformanceProfile } from '@/ui/runtime/devicePerformance';

/**
 * These two props are left out because the component sets them itself, after the caller's.
 */
export interface PerformanceFlatListProps<Item>
  extends Omit<FlatListProps<Item>, 'updateCellsBatchingPeriod' | 'removeClippedSubviews'> {
  ref?: Ref<FlatList<Item>>;
}

export function PerformanceFlatList<Item>({
  initialNumToRender,
  maxToRenderPerBatch,
  windowSize,
  ...rest
}: PerformanceFlatListProps<Item>) {
  // On the smooth tier a caller can lower the numbers but not raise them: 20 initial rows become
  // 8, while 4 stay 4.
  const smooth = useDevicePerformanceProfile().tier === 'smooth';
  return (
    <FlatList
      // Browsers otherwise tell of it 20 times a second: a fast hand then outruns the rows.
      scrollEventThrottle={16}
      {...rest}
      initialNumToRender={smooth ? Math.min(initialNumToRender ?? 8, 8) : (initialNumToRender ?? 12)}
      maxToRenderPerBatch={smooth ? Math.min(maxToRenderPerBatch ?? 6, 6) : (maxToRenderPerBatch ?? 10)}
      windowSize={smooth ? Math.min(windowSize ?? 5, 5) : (windowSize ?? 7)}
      updateCellsBatchingPeriod={smooth ? 64 : 40}
      removeClippedSubviews
    />
  );
}
