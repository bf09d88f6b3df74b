import { keyboardTop } from './keyboardTop';

/** Tells when the keyboard on the screen opens and closes. */
export const onSoftKeyboard = (listener: (shown: boolean) => void): (() => void) =>
  keyboardTop.subscribe(() => listener(keyboardTop.now() !== undefined));
