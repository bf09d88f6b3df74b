import type { ImageRequireSource } from 'react-native';

export const korvelAppLogoMark: ImageRequireSource = require('@/assets/logos/korvel.png');

/** No business has brought a picture of its own to this level. */
export function resolveStoreLogo(): ImageRequireSource {
  return korvelAppLogoMark;
}
