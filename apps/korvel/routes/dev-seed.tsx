import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';

// Required here, so that builds for users leave it out.
const SeedScreen: ComponentType | null = __DEV__
  ? require('@/apps/korvel/screens/dev/SeedScreen').SeedScreen
  : null;

export default function DevSeedRoute() {
  return SeedScreen ? <SeedScreen /> : <Redirect href="/" />;
}
