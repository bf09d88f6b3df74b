/*
 * Shows the logo and name of the current business vertical side by side, tinted with its accent.
 * The name, logo and accent come from the workspace provider; the caller only chooses between two
 * sizes.
 */
import { Image, StyleSheet, View } from 'react-native';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { AppText } from '@/ui/AppText';
import { inkOf } from '@/ui/colorMix';
import { colors, fontWeight } from '@/ui/tokens';

export function BusinessModuleWordmark({ compact }: { compact: boolean }) {
  const { name, logo, accent } = useBusinessWorkspace().vertical;
  // The corner and the shadow are fractions of this side, so they keep their proportions: 72 gives
  // a radius of 21.6, and 54 gives 16.2. The shadow appends two hex digits of opacity to the
  // accent, which therefore has to be in the form #RRGGBB.
  const side = compact ? 54 : 72;
  return (
    <View role="img" aria-label={name} style={[styles.lockup, { gap: compact ? 14 : 18 }]}>
      <View
        style={[
          styles.mark,
          { borderRadius: side * 0.3, boxShadow: `0 ${side * 0.14}px ${side * 0.4}px ${accent}59` },
        ]}
      >
        <Image source={logo} resizeMode="contain" style={{ width: side, height: side }} />
      </View>
      <View style={styles.words}>
        <AppText translate={false} style={[styles.name, compact && styles.nameCompact]}>
          {name}
        </AppText>
        <AppText style={[styles.maker, { color: inkOf(accent) }]}>A Zandoro Business Module</AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  lockup: { flexDirection: 'row', alignItems: 'center' },
  mark: { padding: 5, backgroundColor: colors.surface },
  words: { flexShrink: 1 },
  name: { fontSize: 36, lineHeight: 42, fontWeight: fontWeight.bold, letterSpacing: -0.8 },
  nameCompact: { fontSize: 29, lineHeight: 34, letterSpacing: -0.6 },
  maker: { fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold, letterSpacing: 0.2 },
});
