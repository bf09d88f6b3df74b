import { Children, type ReactNode } from 'react';
import { View } from 'react-native';
import { atoms } from '@/ui/atoms';

/** Fields that share a line evenly, also on a phone: short ones. */
export const SideBySide = ({ children }: { children: ReactNode }) => (
  <View style={atoms.row}>
    {Children.map(children, (field) => (field ? <View style={atoms.fill}>{field}</View> : null))}
  </View>
);
