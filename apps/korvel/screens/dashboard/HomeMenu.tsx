import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { runKorvelTileTransition } from '@/apps/korvel/components/shell/root/tileTransition';
import { getMenuTiles, hasScreen } from '@/apps/korvel/services/dashboard/menuTiles';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { AppText } from '@/ui/AppText';
import { breakpoints, spacing } from '@/ui/tokens';
import { MenuTile } from './MenuTile';

/** Phones go up to 2, and some beyond. */
const LARGE_TEXT = 1.4;

/** On a narrower tablet a word like "Appointments" is wider than a sixth of the room beside the cards. */
const SIX_ABREAST = 1280;

export interface HomeMenuProps {
  vertical: Edition;
  permissions: readonly string[];
  /** Something else on the page leads there. */
  withoutTill: boolean;
}

/** All that somebody may open, as pictures. */
export function HomeMenu({ vertical, permissions, withoutTill }: HomeMenuProps) {
  const { width, fontScale } = useWindowDimensions();
  const all = getMenuTiles(vertical, permissions);
  const tiles = withoutTill ? all.filter(({ icon }) => icon !== 'pos') : all;
  const compact = width < breakpoints.mobile;
  const usual = compact ? 3 : width < breakpoints.tablet ? 4 : width < SIX_ABREAST ? 5 : 6;
  // Words in twice their size need twice the room.
  const columns = fontScale > LARGE_TEXT ? Math.ceil(usual / 2) : usual;
  // The till takes a place that the last row would leave empty.
  const hasWideTill =
    tiles[0]?.icon === 'pos' && (columns === 4 || tiles.length % Math.min(columns, 3) !== 0);
  const place = { width: `${100 / columns}%` } as const;
  const widePlace = { width: `${200 / columns}%` } as const;
  return (
    <View>
      <View style={styles.tiles}>
        {tiles.map((tile, index) => {
          const isWide = index === 0 && hasWideTill;
          return (
            <View key={tile.label} style={[styles.place, isWide ? widePlace : place]}>
              <MenuTile
                tile={tile}
                disabled={!hasScreen(tile)}
                wideHint={isWide ? vertical.posSubtitle : undefined}
                compact={compact}
                accent={vertical.accent}
                soft={vertical.soft}
                onOpen={() => runKorvelTileTransition(tile.route, () => pushRoute(tile.route))}
              />
            </View>
          );
        })}
      </View>
      {tiles.every(hasScreen) ? null : (
        <AppText muted style={styles.note}>
          The law firm screens are not part of this app.
        </AppText>
      )}
    </View>
  );
}

const gap = 10;

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', margin: -gap / 2 },
  place: { padding: gap / 2 },
  note: { paddingTop: spacing.lg, textAlign: 'center' },
});
