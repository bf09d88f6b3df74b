import { Image, type ImageStyle, type StyleProp, View } from 'react-native';
import { SvgXml } from 'react-native-svg';

export interface LogoPictureProps {
  uri: string;
  style: StyleProp<ImageStyle>;
  onError: () => void;
}

/** The drawing in a data address; undefined for any other picture. */
export function drawingIn(uri: string): string | undefined {
  const [, isEncoded, content] = /^data:image\/svg\+xml([^,]*),(.*)$/s.exec(uri) ?? [];
  if (content === undefined) return undefined;
  try {
    if (!isEncoded?.includes(';base64')) return decodeURIComponent(content);
    return new TextDecoder().decode(Uint8Array.from(atob(content), (letter) => letter.charCodeAt(0)));
  } catch {
    return undefined;
  }
}

/** Phones know no SVG among their pictures: its shapes are drawn. */
export function LogoPicture({ uri, style, onError }: LogoPictureProps) {
  const drawing = drawingIn(uri);
  if (!drawing)
    return <Image source={{ uri }} resizeMode="contain" aria-hidden style={style} onError={onError} />;
  return (
    <View aria-hidden style={[{ overflow: 'hidden' }, style as object]}>
      <SvgXml xml={drawing} width="100%" height="100%" onError={onError} />
    </View>
  );
}
