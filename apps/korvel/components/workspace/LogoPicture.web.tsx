import { Image } from 'react-native';
import type { LogoPictureProps } from './LogoPicture';

/** A browser draws every kind of picture, and runs nothing that stands in one. */
export const LogoPicture = ({ uri, ...rest }: LogoPictureProps) => (
  <Image {...rest} source={{ uri }} resizeMode="contain" aria-hidden />
);
