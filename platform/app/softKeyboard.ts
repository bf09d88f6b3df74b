import { Keyboard } from 'react-native';

/** Tells when the keyboard on the screen opens and closes. */
export function onSoftKeyboard(listener: (shown: boolean) => void): () => void {
  const subscriptions = [
    Keyboard.addListener('keyboardDidShow', () => listener(true)),
    Keyboard.addListener('keyboardDidHide', () => listener(false)),
  ];
  return () => {
    for (const subscription of subscriptions) subscription.remove();
  };
}
