import { useRef } from 'react';
import { Platform, type View } from 'react-native';

/**
 * One stop of the Tab key for a whole group (tabs, days, hours); the arrow keys move within it.
 * `current` is the item that Tab reaches. Browsers only.
 */
export function useRovingFocus({
  count,
  current,
  columns,
}: {
  count: number;
  current: number;
  columns?: number;
}) {
  const items = useRef(new Map<number, View>());
  const stop = current >= 0 && current < count ? current : 0;

  function move(from: number, key: string): boolean {
    const step = columns && columns > 1 ? { ArrowUp: -columns, ArrowDown: columns }[key] : undefined;
    const byOne = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -1, ArrowDown: 1 }[key];
    const target = { Home: 0, End: count - 1 }[key] ?? from + (step ?? byOne ?? Number.NaN);
    const item = items.current.get(target);
    item?.focus();
    return item !== undefined;
  }

  return function focusProps(index: number) {
    if (Platform.OS !== 'web') return {};
    return {
      ref(view: View | null) {
        if (view) items.current.set(index, view);
        else items.current.delete(index);
      },
      tabIndex: index === stop ? (0 as const) : (-1 as const),
      onKey: (key: string) => move(index, key),
    };
  };
}
