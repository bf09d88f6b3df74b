import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type TextProps, type TextStyle } from 'react-native';
import { useTextDefaults } from '@/ui/context/textDefaults';
import { useCurrentLanguage } from '@/ui/language/languageSetting';
import { translateVisibleText } from '@/ui/language/translateVisibleText';
import { useTextTheme } from '@/ui/planner/textTheme';

export type AppTextVariant = 'title' | 'heading' | 'body' | 'caption' | 'metric';

export interface AppTextProps
  extends Pick<
    TextProps,
    | 'numberOfLines'
    | 'adjustsFontSizeToFit'
    | 'minimumFontScale'
    | 'selectable'
    | 'role'
    | 'aria-label'
    | 'aria-hidden'
    | 'aria-live'
    | 'nativeID'
    | 'testID'
    | 'onLayout'
  > {
  /** A single text is English and is shown in the chosen language; anything else is drawn as it is. */
  children?: ReactNode;
  variant?: AppTextVariant;
  muted?: boolean;
  /** Applied last. */
  style?: StyleProp<TextStyle>;
  /** False for names, codes and whatever else must stay as written. */
  translate?: boolean;
}

export function AppText({
  children,
  variant = 'body',
  muted = false,
  style,
  translate = true,
  ...textProps
}: AppTextProps) {
  const language = useCurrentLanguage();
  const theme = useTextTheme().colors;
  const { text, muted: mutedText } = useTextDefaults() ?? theme;
  return (
    <Text {...textProps} style={[variants[variant], { color: muted ? mutedText : text }, style]}>
      {translate && typeof children === 'string' ? translateVisibleText(children, language) : children}
    </Text>
  );
}

const variants = StyleSheet.create({
  title: { fontSize: 22, lineHeight: 27, fontWeight: '800', letterSpacing: 0 },
  heading: { fontSize: 17, lineHeight: 22, fontWeight: '800', letterSpacing: 0 },
  body: { fontSize: 14, lineHeight: 20, fontWeight: '500' },
  caption: { fontSize: 12, lineHeight: 16, fontWeight: '600' },
  metric: { fontSize: 22, lineHeight: 27, fontWeight: '900', letterSpacing: 0 },
});
