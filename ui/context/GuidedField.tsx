import { type ReactNode, useEffect, useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useGuidedTarget, useGuidedWalkthrough } from './guidedWalkthrough';

/** Whoever types slowly has not finished after each letter. */
const SETTLED_MS = 1500;

export interface GuidedFieldProps {
  /** "product:name" */
  target: string;
  /** What was entered; absent while it is not good enough to go on. */
  value: string | undefined;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** A field that the walkthrough can point at until it is filled. */
export function GuidedField({ target, value, children, style }: GuidedFieldProps) {
  const { active } = useGuidedWalkthrough();
  const [settled, setSettled] = useState<string>();
  const { ref, onLayout } = useGuidedTarget(target, value !== undefined && value === settled);
  useEffect(() => {
    if (!active) return;
    const timer = setTimeout(() => setSettled(value), SETTLED_MS);
    return () => clearTimeout(timer);
  }, [active, value]);
  return (
    <View ref={ref} onLayout={onLayout} style={style}>
      {children}
    </View>
  );
}
