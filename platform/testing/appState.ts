import type { AppPhase } from '@/platform/app/appState';
import { onReset } from './reset';

export type { AppPhase } from '@/platform/app/appState';

let phase: AppPhase = 'active';
const listeners = new Set<(phase: AppPhase) => void>();

onReset(() => {
  phase = 'active';
});

export const appState = {
  current: (): AppPhase => phase,
  subscribe(listener: (phase: AppPhase) => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

export const testAppState = {
  set(next: AppPhase): void {
    phase = next;
    for (const listener of [...listeners]) listener(next);
  },
};
