import type { StyleProp, TextStyle } from 'react-native';
import { AppText } from '@/ui/AppText';
import { fontWeight } from '@/ui/tokens';

export const DARK = '#2E1D00';
export const CREAM = '#FFFDF3';
export const GOLD = '#F7D56B';
export const LATE = '#A31515';

/** A text on a card: it stays on its line, and in the words of the card. */
export const CardText = ({ says, style }: { says: string; style?: StyleProp<TextStyle> }) => (
  <AppText
    translate={false}
    numberOfLines={1}
    adjustsFontSizeToFit
    minimumFontScale={0.6}
    style={[
      { color: DARK, fontSize: 7.5, lineHeight: 10, letterSpacing: 0.4, fontWeight: fontWeight.bold },
      style,
    ]}
  >
    {says}
  </AppText>
);
