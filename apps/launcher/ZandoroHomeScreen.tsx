/*
 * Shows the family apps on the home screen, split by their available flag into a grid of full
 * cards and a list of dimmed ones below it. Within both groups the order of familyApps is kept.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { Screen } from '@/ui/planner/Screen';
import { ComingSoonAppCard, FeaturedAppCard } from './FamilyAppCards';
import { familyApps } from './familyApps';

export function ZandoroHomeScreen() {
  // The hook renders again when the window is resized or turned, so the columns follow; exactly
  // 760 already counts as wide.
  const isWide = useWindowDimensions().width >= 760;
  const available = familyApps.filter((app) => app.available);
  const coming = familyApps.filter((app) => !app.available);
  const column = isWide ? styles.half : styles.whole;
  return (
    <Screen padBottom={false}>
      <View style={styles.page}>
        <View>
          <AppText variant="title" role="heading" translate={false}>
            Zandoro Morvane
          </AppText>
          <AppText muted>One APK with seven isolated business systems.</AppText>
        </View>
        <View>
          <AppText variant="heading" role="heading">
            Apps
          </AppText>
          <AppText muted>Download or open Zandoro apps. Each app is standalone with its own login.</AppText>
        </View>
        <View style={styles.grid}>
          {available.map((app) => (
            <View key={app.id} style={column}>
              <FeaturedAppCard app={app} />
            </View>
          ))}
        </View>
        {coming.length > 0 ? (
          <AppText variant="heading" role="heading">
            Coming soon
          </AppText>
        ) : null}
        {coming.map((app) => (
          <ComingSoonAppCard key={app.id} app={app} />
        ))}
      </View>
    </Screen>
  );
}

/**
 * A basis of 45% leaves room for the gap: at 1080, two cards take 486 + 14 + 486 = 986 and grow to
 * 533 each, while a third can't fit. A card alone in the last row grows to the full width.
 */
const styles = StyleSheet.create({
  page: { width: '100%', maxWidth: 1080, alignSelf: 'center', gap: 18, paddingBottom: 40 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: 14 },
  whole: { width: '100%' },
  half: { flexBasis: '45%', flexGrow: 1 },
});
