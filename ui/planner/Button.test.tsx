/*
 * Renders a primary button in each planner theme and checks that its label does not have the
 * colour of its ground.
 */
import { render, screen } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';
import { Button } from './Button';
import { TextThemeProvider } from './textTheme';
import { themes } from './themes';

test.each(themes.map((theme) => [theme.name, theme] as const))(
  'the label of a primary button can be seen in %s',
  (_, theme) => {
    render(
      <TextThemeProvider theme={theme}>
        <Button>{5}</Button>
      </TextThemeProvider>,
    );
    // Flattening resolves the nested styles to the colour that finally applies.
    const label = StyleSheet.flatten(screen.getByText('5').props.style);
    expect(label.color).not.toBe(theme.colors.accent);
  },
);
