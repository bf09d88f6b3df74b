import { Image, StyleSheet } from 'react-native';
import type { ProductPhoto } from '@/apps/korvel/offline/catalog/records';
import { productIconKeyFromUri } from '@/apps/korvel/services/catalog/productIcons';
import { ProductFallbackIcon } from './icons/ProductFallbackIcon';

export interface ProductPictureProps {
  /** A product, one of its items, or a picture that has just been picked. */
  of: Pick<ProductPhoto, 'thumbnailUri' | 'photoUri' | 'imageUri'>;
  size?: number;
}

/** A product's photo, or the tile that stands for it. */
export function ProductPicture({ of: { thumbnailUri, photoUri, imageUri }, size = 41 }: ProductPictureProps) {
  const uri = thumbnailUri || photoUri || imageUri || undefined;
  const iconKey = productIconKeyFromUri(uri);
  if (!uri || iconKey) return <ProductFallbackIcon iconKey={iconKey} size={size} />;
  return (
    <Image
      source={{ uri }}
      resizeMode="cover"
      aria-hidden
      style={[styles.photo, { width: size, height: size, borderRadius: size / 4 }]}
    />
  );
}

const styles = StyleSheet.create({ photo: { backgroundColor: '#EAF6F5' } });
