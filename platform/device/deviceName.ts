import { Platform } from 'react-native';

/** Answers what the owner would call this device: the maker's name and model. */
export function deviceName(): string {
  if (Platform.OS === 'android') {
    const { Brand, Model } = Platform.constants;
    return `${Brand} ${Model}`;
  }
  return Platform.OS === 'ios' && Platform.isPad ? 'iPad' : 'iPhone';
}
