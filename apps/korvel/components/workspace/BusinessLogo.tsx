import { useState } from 'react';
import { Image, type ImageSourcePropType, StyleSheet } from 'react-native';
import { LogoPicture } from './LogoPicture';

export interface BusinessLogoProps {
  /** An address, or the picture itself as a data address. */
  uri?: string;
  /** The picture for where there is no logo, or it can't be shown. */
  other: ImageSourcePropType;
}

/** The logo that a business has given itself. The name stands beside it. */
export function BusinessLogo({ uri, other }: BusinessLogoProps) {
  const [broken, setBroken] = useState<string>();
  return uri && uri !== broken ? (
    <LogoPicture uri={uri} style={styles.logo} onError={() => setBroken(uri)} />
  ) : (
    <Image source={other} resizeMode="contain" aria-hidden style={styles.logo} />
  );
}

const styles = StyleSheet.create({ logo: { width: '100%', height: '100%' } });
