/*
 * Draws a bordered box in the colours of the planner theme, flat or raised. A raised card also
 * hands its children a theme with an adjusted muted colour.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { readableInk } from './readableInk';
import { TextThemeProvider, useTextTheme } from './textTheme';

export interface CardProps {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  elevated?: boolean;
}

export function Card({ children, style, elevated = false }: CardProps) {
  const theme = useTextTheme();
  const { colors } = theme;
  // The caller's style follows these in both branches and can override them.
  const look = [styles.card, { borderColor: colors.border, backgroundColor: colors.surface }];
  if (!elevated) return <View style={[look, style]}>{children}</View>;
  // Four of the light themes have a muted colour that is too pale on their raised ground.
  const muted = readableInk(colors.muted, colors.elevated);
  // Only muted is replaced; a nested card or button still finds the other colours of the theme.
  return (
    <TextThemeProvider theme={{ ...theme, colors: { ...colors, muted } }}>
      <View style={[look, { backgroundColor: colors.elevated }, style]}>{children}</View>
    </TextThemeProvider>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: 8, borderWidth: 1, padding: 16, gap: 10 },
});
