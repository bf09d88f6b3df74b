import type { TargetRect } from '@/ui/context/guidedWalkthrough';

interface LitRect extends TargetRect {
  id: string;
}

let now: LitRect | null = null;
const listeners = new Set<() => void>();

function change(next: LitRect | null) {
  now = next;
  for (const listener of listeners) listener();
}

/**
 * Keeps where the lit control is in the window. That is told many times a second: only the spotlight follows
 * it.
 */
export const litRect = {
  now: () => now,
  set(id: string, { x, y, width, height }: TargetRect) {
    const isSame =
      now?.id === id && now.x === x && now.y === y && now.width === width && now.height === height;
    if (!isSame) change({ id, x, y, width, height });
  },
  clear(id: string) {
    if (now?.id === id) change(null);
  },
  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
};
