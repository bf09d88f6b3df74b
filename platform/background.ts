import { InteractionManager } from 'react-native';

/** Runs the work once touches and animations are over; answers how to cancel it. */
export function runAfterInteractions(work: () => unknown): () => void {
  const request = InteractionManager.runAfterInteractions(() => {
    work();
  });
  return () => request.cancel();
}

export function onNextFrame(work: () => unknown): () => void {
  const request = requestAnimationFrame(() => work());
  return () => cancelAnimationFrame(request);
}
