import { Image, type ImageSourcePropType, StyleSheet, View } from 'react-native';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import { getKorvelRouteVisual } from '@/apps/korvel/services/navigation/routeVisuals';
import { korvelAppLogoMark } from '@/apps/korvel/services/shell/appLogo';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { declaredPage } from '@/apps/korvel/services/shell/declaredPages';
import { AppText } from '@/ui/AppText';
import { useKorvelLanguage } from '@/ui/language/languageSetting';
import { translateVisibleText } from '@/ui/language/translateVisibleText';
import { useDevicePerformanceProfile } from '@/ui/runtime/devicePerformance';
import { colors, fontWeight } from '@/ui/tokens';
import { useReducedMotion } from '@/ui/useReducedMotion';
import { Breathing } from './Breathing';

export interface KorvelDreamyLoaderProps {
  route: string;
  showLabel?: boolean;
  pulseIcon?: boolean;
}

const dashboard = '/korvel/dashboard';

/** Says where the user is going, in the words of the vertical. */
function describe(route: string, vertical: Edition, logo: ImageSourcePropType) {
  const picture = getKorvelRouteVisual(route, vertical).image ?? logo;
  const name = pageName(route, vertical);
  switch (route) {
    case dashboard:
      return { name: vertical.name, line: vertical.loadingDashboard[0], picture: logo };
    case '/korvel/pos':
      return { name, line: vertical.loadingPos[0], picture };
    case '/korvel/inventory':
      return { name, line: vertical.loadingInventory[0], picture };
    case '/korvel/products':
      return { name, line: vertical.loadingInventory[0], picture };
    default:
      return { name, line: declaredPage(route)?.opening ?? 'Setting things up…', picture };
  }
}

export function KorvelDreamyLoader({ route, showLabel = true, pulseIcon = true }: KorvelDreamyLoaderProps) {
  const { vertical, loading } = useBusinessWorkspace();
  const { tier } = useDevicePerformanceProfile();
  const isStill = useReducedMotion() || tier === 'smooth';
  const { language, t } = useKorvelLanguage();
  const target = cleanKorvelRoute(route);
  const { name, line, picture } = describe(
    target,
    vertical,
    // The start picture stays until it is known whose business opens.
    loading ? korvelAppLogoMark : vertical.logo,
  );
  const { accent } = getKorvelRouteVisual(target);
  const opening = t('opening_screen').replace('{name}', translateVisibleText(name, language));
  const onDashboard = target === dashboard;
  return (
    <View role="status" aria-label={opening} style={styles.stage}>
      <Breathing active={pulseIcon && !isStill} style={styles.pictureStage}>
        <View style={[styles.glow, { shadowColor: accent }]} />
        <View style={[styles.tile, { width: onDashboard ? 132 : 138, height: onDashboard ? 132 : 138 }]}>
          {picture ? (
            <Image
              source={picture}
              resizeMode="contain"
              style={[styles.picture, onDashboard && styles.logo]}
            />
          ) : (
            <AppText translate={false} style={styles.mark}>
              ZDR
            </AppText>
          )}
        </View>
      </Breathing>
      {showLabel ? (
        <>
          <AppText translate={false} style={[styles.name, { color: accent }]}>
            {opening}
          </AppText>
          <AppText style={styles.line}>{line}</AppText>
        </>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  stage: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    backgroundColor: businessBackground,
  },
  pictureStage: { width: 142, height: 142, alignItems: 'center', justifyContent: 'center' },
  glow: {
    position: 'absolute',
    width: 142,
    height: 142,
    borderRadius: 71,
    backgroundColor: 'rgba(255,255,255,0.28)',
    shadowOpacity: 0.72,
    shadowRadius: 42,
    shadowOffset: { width: 0, height: 0 },
  },
  tile: { alignItems: 'center', justifyContent: 'center' },
  picture: { width: '100%', height: '100%' },
  logo: { borderRadius: 26 },
  mark: { color: '#118C84', fontSize: 34, lineHeight: 42, fontWeight: fontWeight.bold },
  name: { marginTop: 22, fontSize: 18, lineHeight: 24, fontWeight: fontWeight.bold, textAlign: 'center' },
  line: {
    marginTop: 8,
    color: colors.textMuted,
    fontSize: 13,
    fontWeight: fontWeight.medium,
    textAlign: 'center',
  },
});
