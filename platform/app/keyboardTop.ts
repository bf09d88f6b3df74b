import { Keyboard } from 'react-native';

/** Tells where on the screen the keyboard begins; nothing while there is none. */
export function onKeyboardTop(listener: (top: number | undefined) => void): () => void {
  const subscriptions = [
    Keyboard.addListener('keyboardDidShow', ({ endCoordinates }) => listener(endCoordinates.screenY)),
    Keyboard.addListener('keyboardDidHide', () => listener(undefined)),
  ];
  return () => {
    for (const subscription of subscriptions) subscription.remove();
  };
}
