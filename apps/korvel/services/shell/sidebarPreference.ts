import { keyValueStore } from '@/platform/storage/keyValueStore';

const key = 'korvel.sidebar.collapsed';

/** Null until the user has chosen. */
let collapsed: boolean | null = null;
let wasRead = false;
const listeners = new Set<() => void>();

function apply(value: boolean) {
  collapsed = value;
  for (const listener of [...listeners]) listener();
}

async function read() {
  const stored = await keyValueStore.getItem(key).catch(() => null);
  // A choice made while the read was under way stands.
  if (stored !== null && collapsed === null) apply(stored === 'true');
}

/** Whether the menu beside the screens is a rail of icons, on every screen and after a restart. */
export const sidebarPreference = {
  get: (): boolean | null => collapsed,

  set(value: boolean): void {
    apply(value);
    keyValueStore.setItem(key, String(value)).catch(() => undefined);
  },

  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    if (!wasRead) {
      wasRead = true;
      void read();
    }
    return () => {
      listeners.delete(listener);
    };
  },
};
