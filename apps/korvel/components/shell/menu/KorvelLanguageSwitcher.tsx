import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { type KorvelLanguage, useKorvelLanguage } from '@/ui/language/languageSetting';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';
import { sidebarFocus } from './sidebarStyles';

interface LanguageOption {
  value: KorvelLanguage;
  label: string;
  shortLabel: string;
}

const english: LanguageOption = { value: 'english', label: 'English', shortLabel: 'EN' };
const filipino: LanguageOption = { value: 'filipino', label: 'Filipino', shortLabel: 'FIL' };

export function KorvelLanguageSwitcher({ compact }: { compact: boolean }) {
  const { language, setLanguage, t } = useKorvelLanguage();
  const current = language === 'filipino' ? filipino : english;
  const other = current === filipino ? english : filipino;
  if (compact) {
    return (
      <Tappable
        isWordless
        aria-label={fillText('Switch to {language}', { language: other.label })}
        onPress={() => setLanguage(other.value)}
        style={[styles.single, sidebarFocus]}
      >
        <AppText translate={false} style={styles.label}>
          {current.shortLabel}
        </AppText>
      </Tappable>
    );
  }
  return (
    <View role="radiogroup" aria-label={t('language')} style={styles.switcher}>
      <AppText translate={false} style={styles.title}>
        {t('language')}
      </AppText>
      <View style={styles.options}>
        {[english, filipino].map((option) => (
          <Tappable
            key={option.value}
            role="radio"
            aria-checked={option === current}
            onPress={() => setLanguage(option.value)}
            style={[styles.option, option === current && styles.chosen, sidebarFocus]}
          >
            <AppText translate={false} style={styles.label}>
              {option.label}
            </AppText>
          </Tappable>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  switcher: { gap: spacing.xs, paddingHorizontal: spacing.xs },
  title: { color: colors.sidebarLabelSoft, fontSize: fontSize.caption, lineHeight: 15 },
  options: {
    flexDirection: 'row',
    padding: 3,
    borderRadius: radii.md,
    backgroundColor: colors.sidebarControl,
  },
  option: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 44,
    borderRadius: radii.sm + 1,
  },
  chosen: { backgroundColor: 'rgba(255,255,255,0.22)' },
  single: {
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 38,
    minHeight: 44,
    borderRadius: radii.md,
  },
  label: { color: colors.textOnBrand, fontSize: fontSize.body, fontWeight: fontWeight.semibold },
});
