/*
 * Frames a planner page: it fills the safe area with the theme's background and sets the children
 * in a padded column, scrolling or fixed.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { atoms } from '@/ui/atoms';
import { TextThemeProvider, useTextTheme } from './textTheme';

export interface ScreenProps {
  children?: ReactNode;
  /**
   * Turn this off for children that scroll by themselves, such as a list.
   */
  scroll?: boolean;
  /** Room for the planner's tab bar and its raised add button. */
  padBottom?: boolean;
}

export function Screen({ children, scroll = true, padBottom = true }: ScreenProps) {
  const theme = useTextTheme();
  const column = [styles.column, padBottom && styles.clearOfTabBar];
  // Handing on the very theme just read is not idle: the provider also clears the text defaults of
  // an outer scope.
  return (
    <TextThemeProvider theme={theme}>
      <SafeAreaView style={[atoms.grow, { backgroundColor: theme.colors.background }]}>
        {scroll ? (
          <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={column}>
            {children}
          </ScrollView>
        ) : (
          <View style={column}>{children}</View>
        )}
      </SafeAreaView>
    </TextThemeProvider>
  );
}

const styles = StyleSheet.create({
  column: { paddingHorizontal: 18, paddingTop: 12, gap: 14 },
  clearOfTabBar: { paddingBottom: 110 },
});
