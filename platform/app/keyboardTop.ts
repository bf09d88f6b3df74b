import { Keyboard, type KeyboardEvent, Platform } from 'react-native';

const listeners = new Set<() => void>();
let top: number | undefined;

function tell(next: number | undefined, event: KeyboardEvent) {
  if (next === top) return;
  top = next;
  Keyboard.scheduleLayoutAnimation(event);
  for (const listener of listeners) listener();
}

// An iPhone says beforehand where its keyboard goes: the page moves along with it. Some of them say 0 where it leaves.
const isIphone = Platform.OS === 'ios';
Keyboard.addListener(isIphone ? 'keyboardWillShow' : 'keyboardDidShow', (event) =>
  tell(event.endCoordinates.screenY || undefined, event),
);
Keyboard.addListener(isIphone ? 'keyboardWillHide' : 'keyboardDidHide', (event) => tell(undefined, event));

/** Where on the screen the keyboard begins; nothing while there is none. */
export const keyboardTop = {
  now: () => top,
  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
};
