import { type ReactNode, type RefObject, useContext, useLayoutEffect, useRef } from 'react';
import { type StyleProp, StyleSheet, Text, type TextProps, type TextStyle, type View } from 'react-native';
import { fitTextToLine } from '@/platform/page/textFit';
import { FoundTarget, NamedByTextContext, useLookedFor } from '@/ui/context/guidedWalkthrough';
import { useTextDefaults } from '@/ui/context/textDefaults';
import { useCurrentLanguage } from '@/ui/language/languageSetting';
import { sayDatesIn, translateVisibleText } from '@/ui/language/translateVisibleText';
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
  /** False for names, codes and whatever else must stay as written; "dates" where facts were said already, but for their days. */
  translate?: boolean | 'dates';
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
  const own = useRef<Text>(null);
  const control = useContext(NamedByTextContext);
  const name = typeof children === 'string' ? children : undefined;
  const controlId = useLookedFor('button', control ? name : undefined);
  const textId = useLookedFor('text', name);
  const wholeStyle = [variants[variant], { color: muted ? mutedText : text }, style];
  const content =
    typeof children !== 'string' || !translate
      ? children
      : translate === 'dates'
        ? sayDatesIn(children, language)
        : translateVisibleText(children, language);
  const least = textProps.adjustsFontSizeToFit && {
    minimumFontScale: leastScale(wholeStyle, textProps),
  };
  const Line = fitTextToLine && textProps.adjustsFontSizeToFit ? ShrinkingText : Text;
  return (
    <Line {...textProps} {...least} ref={own} style={wholeStyle}>
      {controlId || textId ? (
        <>
          {content}
          {controlId && control ? <FoundTarget id={controlId} view={control} /> : null}
          {textId ? <FoundTarget id={textId} view={own as unknown as RefObject<View | null>} /> : null}
        </>
      ) : (
        content
      )}
    </Line>
  );
}

/** Whatever doesn't fit at these sizes is cut: nobody reads it any smaller. */
const LEAST_SIZE = 11;
const LEAST_HEADING = 16;

function leastScale(
  style: StyleProp<TextStyle>,
  { role, minimumFontScale = 0.5 }: Pick<AppTextProps, 'role' | 'minimumFontScale'>,
): number {
  const fontSize = StyleSheet.flatten(style)?.fontSize ?? variants.body.fontSize;
  const least = role === 'heading' ? LEAST_HEADING : LEAST_SIZE;
  return Math.min(1, Math.max(minimumFontScale, least / fontSize));
}

/** Shrinks a text in browsers, which know no shrinking text. */
function ShrinkingText({
  adjustsFontSizeToFit: _,
  minimumFontScale = 0.5,
  style,
  ref,
  ...textProps
}: TextProps & { ref: RefObject<Text | null> }) {
  const fontSize = StyleSheet.flatten(style)?.fontSize ?? variants.body.fontSize;
  // After every draw, which may have changed the text or put back its size.
  useLayoutEffect(() => fitTextToLine?.(ref.current, { fontSize, minimumScale: minimumFontScale }));
  return <Text {...textProps} ref={ref} style={style} />;
}

const variants = StyleSheet.create({
  title: { fontSize: 22, lineHeight: 27, fontWeight: '800', letterSpacing: 0 },
  heading: { fontSize: 17, lineHeight: 22, fontWeight: '800', letterSpacing: 0 },
  body: { fontSize: 14, lineHeight: 20, fontWeight: '500' },
  caption: { fontSize: 12, lineHeight: 16, fontWeight: '600' },
  metric: { fontSize: 22, lineHeight: 27, fontWeight: '900', letterSpacing: 0 },
});
