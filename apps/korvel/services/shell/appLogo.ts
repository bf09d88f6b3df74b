import type { ImageRequireSource } from 'react-native';

export const korvelAppLogoMark: ImageRequireSource = require('@/assets/logos/korvel.png');

/** Answers the app's own logo: no business has brought a picture of its own to this level. */
export function resolveStoreLogo(): ImageRequireSource {
  return korvelAppLogoMark;
}
