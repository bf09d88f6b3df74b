import type { Animated } from 'react-native';
import { View } from 'react-native';
import { colors } from '@/ui/tokens';

export interface SlideVisualProps {
  visualKey: string;
  /** 0 to 1, owned and driven by the player. */
  pulse: Animated.Value;
  width: number;
  height: number;
  /** The first slide of a tutorial shows what the part of the app is for. */
  intro: boolean;
}

// Stand-in: an empty frame until the drawings are here.
export function SlideVisual({ width, height }: SlideVisualProps) {
  return <View style={{ width, height, backgroundColor: colors.surfaceSubtle }} />;
}
