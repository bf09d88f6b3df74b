import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useGuidedTarget } from './guidedWalkthrough';

export interface GuidedAreaProps {
  /** "roles:edit" */
  target: string;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** Part of a screen that the walkthrough can point at. */
export function GuidedArea({ target, children, style }: GuidedAreaProps) {
  const { ref, onLayout } = useGuidedTarget(target);
  return (
    <View ref={ref} onLayout={onLayout} style={style}>
      {children}
    </View>
  );
}
