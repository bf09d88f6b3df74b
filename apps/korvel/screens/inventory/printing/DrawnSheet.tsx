import { type ReactNode, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { colors, spacing } from '@/ui/tokens';

/** A4 at which small print can still be drawn. */
const WIDTH = 560;
const HEIGHT = 792;

/** A sheet of paper as the app draws it, where there are no HTML pages: whole, however narrow the phone is. */
export function DrawnSheet({ gap, children }: { gap: number; children: ReactNode }) {
  const { width } = useWindowDimensions();
  const [height, setHeight] = useState(HEIGHT);
  // Beside the sheet are the margins of the window and of the preview in it.
  const scale = Math.min(1, (width - 4 * spacing.lg) / WIDTH);
  return (
    <View style={{ width: WIDTH * scale, height: height * scale }}>
      <View
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={[styles.sheet, { gap, transform: [{ scale }] }]}
      >
        {children}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  sheet: {
    position: 'absolute',
    top: 0,
    left: 0,
    width: WIDTH,
    minHeight: HEIGHT,
    padding: 16,
    backgroundColor: colors.surface,
    transformOrigin: 'top left',
  },
});
