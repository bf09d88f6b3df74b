import type { ReactNode } from 'react';
import type { View } from 'react-native';

export interface PressWatcher {
  /** The control that may be used. Null: everything may. */
  lit: () => View | null;
  /** Another control that may be used beside it. */
  beside: () => View | null;
  /** Called after the control has done its work. */
  onUse: () => void;
}

export interface PressWatchProps {
  watcher: PressWatcher | null;
  children: ReactNode;
}
