import { Paths } from 'expo-file-system';
import { Platform } from 'react-native';

// An iPhone moves the app's folders with every update. React Native draws a picture from below "~", wherever that is.
const home = '~/Documents/';

const documents = () => `${Paths.document.uri.replace(/\/+$/, '')}/`;

/** The address of one of the app's documents in the form that may be stored. */
export function toLastingAddress(uri: string): string {
  const isMoving = Platform.OS === 'ios' && uri.startsWith(documents());
  return isMoving ? home + uri.slice(documents().length) : uri;
}

/** Where a stored address leads now. */
export function fromLastingAddress(uri: string): string {
  return uri.startsWith(home) ? documents() + uri.slice(home.length) : uri;
}
