import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';

// Required here, so that builds for users leave it out.
const Gallery: ComponentType | null = __DEV__ ? require('@/ui/gallery/Gallery').Gallery : null;

export default function GalleryRoute() {
  return Gallery ? <Gallery /> : <Redirect href="/" />;
}
