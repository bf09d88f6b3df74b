/*
 * Frames a catalogue screen around its children: a dark background, a decorative glow that lets
 * touches through, and a scrolling column centred at 1160 wide at most.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { palette } from './cataloguePalette';
import { TealGlow } from './catalogueParts';

export function CataloguePage({ children }: { children: ReactNode }) {
  const { width } = useWindowDimensions();
  return (
    <SafeAreaView style={styles.screen}>
      <View style={styles.glow} pointerEvents="none">
        <TealGlow id="top" width={700} height={700} />
      </View>
      <ScrollView showsVerticalScrollIndicator={false}>
        <View style={[styles.page, { paddingHorizontal: width >= 700 ? 32 : 20 }]}>{children}</View>
      </ScrollView>
    </SafeAreaView>
  );
}

/**
 * The 700 square glow starts 320 above and 260 past the right edge, so its centre sits 30 down and
 * 90 in; overflow cuts off the rest.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, overflow: 'hidden', backgroundColor: palette.background },
  glow: { position: 'absolute', top: -320, right: -260 },
  page: {
    width: '100%',
    maxWidth: 1160,
    alignSelf: 'center',
    gap: 28,
    paddingTop: 20,
    paddingBottom: 48,
  },
});
