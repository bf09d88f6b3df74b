import type { ImageRequireSource } from 'react-native';

export const korvelAppLogoMark: ImageRequireSource = require('@/assets/logos/korvel.png');

/** Answers the app's own logo, which stands where no other picture is given. */
export function resolveStoreLogo(): ImageRequireSource {
  return korvelAppLogoMark;
}
