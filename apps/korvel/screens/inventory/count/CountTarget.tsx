import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';

export interface CountTargetProps {
  name: 'items';
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Marks what the lesson about counting points at. */
export function CountTarget({ name, style, children }: CountTargetProps) {
  const { ref, onLayout } = useGuidedTarget(`stock-count:${name}`);
  return (
    <View ref={ref} onLayout={onLayout} style={style}>
      {children}
    </View>
  );
}
