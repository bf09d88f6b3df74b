import { usePathname } from 'expo-router';
import { Image, StyleSheet, View } from 'react-native';
import { getKorvelRouteVisual } from '@/apps/korvel/services/shell/routeVisuals';
import { AppText } from '@/ui/AppText';
import { cardSurface } from '@/ui/cardSurface';
import { useKorvelLanguage } from '@/ui/language/languageSetting';
import { translateVisibleText } from '@/ui/language/translateVisibleText';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export function NotAvailableCard({ title }: { title: string }) {
  const { language, t } = useKorvelLanguage();
  const { image } = getKorvelRouteVisual(usePathname());
  return (
    <View style={styles.card}>
      {image ? <Image source={image} resizeMode="contain" style={styles.picture} aria-hidden /> : null}
      <AppText role="heading" translate={false} style={styles.title}>
        {t('not_available_yet').replace('{name}', translateVisibleText(title, language))}
      </AppText>
      <AppText muted style={styles.text}>
        This part of the app is still being built. Nothing is lost: everything else keeps working.
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    alignItems: 'center',
    alignSelf: 'center',
    gap: spacing.sm,
    width: '100%',
    maxWidth: 460,
    marginVertical: spacing.xxl,
    padding: spacing.xxxl,
    borderRadius: radii.xl,
    ...cardSurface,
  },
  picture: { width: 84, height: 84 },
  title: {
    color: colors.text,
    fontSize: fontSize.title,
    lineHeight: 25,
    fontWeight: fontWeight.bold,
    textAlign: 'center',
  },
  text: { textAlign: 'center' },
});
