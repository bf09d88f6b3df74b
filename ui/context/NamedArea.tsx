import { type ReactNode, useRef } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useNamedTarget } from './guidedWalkthrough';

export interface NamedAreaProps {
  kind: 'button' | 'list';
  /** None: it can't be used yet. */
  name: string | undefined;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** Names a part of a page, so that lessons find it on whichever page it stands. */
export function NamedArea({ kind, name, children, style }: NamedAreaProps) {
  const ref = useRef<View>(null);
  useNamedTarget(kind, name, ref);
  return (
    <View ref={ref} style={style}>
      {children}
    </View>
  );
}
