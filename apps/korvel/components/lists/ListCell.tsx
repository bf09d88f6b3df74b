import { useFlashListContext } from '@shopify/flash-list';
import type { ComponentProps } from 'react';
import { View } from 'react-native';

/**
 * The place of one item in a long list. A browser tells its size a moment after it was measured: where the list has become shorter
 * meanwhile, it fails over a place that it has no more.
 */
export function ListCell({ index, onLayout, ...props }: ComponentProps<typeof View> & { index: number }) {
  const list = useFlashListContext();
  return <View {...props} onLayout={(event) => list?.getRef()?.getLayout(index) && onLayout?.(event)} />;
}
