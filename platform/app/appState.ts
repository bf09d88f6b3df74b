import { AppState, type AppStateStatus } from 'react-native';

export type AppPhase = 'active' | 'background' | 'inactive';

function phaseOf(status: AppStateStatus): AppPhase {
  if (status === 'background') return 'background';
  return status === 'inactive' ? 'inactive' : 'active';
}

export const appState = {
  current: (): AppPhase => phaseOf(AppState.currentState),

  subscribe(listener: (phase: AppPhase) => void): () => void {
    const subscription = AppState.addEventListener('change', (status) => listener(phaseOf(status)));
    return () => subscription.remove();
  },
};
