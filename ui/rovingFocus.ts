import { useRef } from 'react';
import { Platform, type View } from 'react-native';

interface Focusable {
  focus(): void;
}

export interface RovingStop {
  ref?: (item: Focusable | null) => void;
  tabIndex?: 0 | -1;
  onKey?: (key: string) => boolean;
}

/** Takes the keyboard to a control in place of one that goes away. Browsers only. */
export function moveFocus(view: View | null): void {
  if (Platform.OS === 'web') view?.focus();
}

/**
 * One stop of the Tab key for a whole group (tabs, days, hours); the arrow keys move within it.
 * `current` is the item that Tab reaches; item -1 stands before the group, a stop of its own. Browsers only.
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
  const items = useRef(new Map<number, Focusable>());
  const stop = current >= 0 && current < count ? current : 0;

  function move(from: number, key: string): boolean {
    const step = columns && columns > 1 ? { ArrowUp: -columns, ArrowDown: columns }[key] : undefined;
    const byOne = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -1, ArrowDown: 1 }[key];
    const target = { Home: 0, End: count - 1 }[key] ?? from + (step ?? byOne ?? Number.NaN);
    const item = items.current.get(target);
    item?.focus();
    return item !== undefined;
  }

  return function focusProps(index: number): RovingStop {
    if (Platform.OS !== 'web') return {};
    return {
      ref(item) {
        if (item) items.current.set(index, item);
        else items.current.delete(index);
      },
      tabIndex: index === stop || index < 0 ? 0 : -1,
      onKey: (key) => move(index, key),
    };
  };
}
