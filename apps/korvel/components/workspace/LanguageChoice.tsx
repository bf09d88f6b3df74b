/*
 * Lets somebody switch the language of the app between two choices, drawn as a pill with the
 * chosen one raised. It keeps no state: the language comes from the shared setting, and a press
 * writes back to it, which moves the mark.
 */
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { type KorvelLanguage, useKorvelLanguage } from '@/ui/language/languageSetting';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii } from '@/ui/tokens';

/**
 * The order here is the order on the screen. The labels are drawn with translation off, so each
 * language keeps its own name whichever one is chosen.
 */
const languages: ReadonlyArray<readonly [KorvelLanguage, string]> = [
  ['english', 'English'],
  ['filipino', 'Filipino'],
];

export function LanguageChoice() {
  const { language, setLanguage } = useKorvelLanguage();
  return (
    <View role="radiogroup" aria-label="Language" style={styles.languages}>
      {languages.map(([value, label]) => (
        <Tappable
          key={value}
          role="radio"
          aria-checked={value === language}
          onPress={() => setLanguage(value)}
          hitSlop={6}
          style={[styles.language, value === language && styles.languageChosen]}
        >
          <AppText
            translate={false}
            style={[styles.languageLabel, value === language && styles.languageLabelChosen]}
          >
            {label}
          </AppText>
        </Tappable>
      ))}
    </View>
  );
}

/**
 * The track is at least 36 high: 30 for a choice and 3 of padding above and below.
 */
const styles = StyleSheet.create({
  languages: {
    flexDirection: 'row',
    padding: 3,
    borderRadius: radii.pill,
    backgroundColor: colors.accentSoft,
  },
  language: { minHeight: 30, justifyContent: 'center', paddingHorizontal: 12, borderRadius: radii.pill },
  languageChosen: { backgroundColor: colors.surface, boxShadow: '0 1px 3px rgba(13,59,57,0.16)' },
  languageLabel: { fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold, color: colors.textMuted },
  languageLabelChosen: { color: colors.brandDark },
});
