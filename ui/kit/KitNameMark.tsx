import { StyleSheet, View } from 'react-native';
import { initialsOf } from '@/platform/values/peopleNames';
import { AppText } from '@/ui/AppText';
import { colors, fontWeight } from '@/ui/tokens';

/** White letters can be read on each of them, and none says that something is late or soon, as red and amber do. */
const COLOURS = ['#0F766E', '#475569', '#7C3AED', '#2563EB', '#4338CA', '#0E7490'];

/** The same person has the same colour everywhere. */
function colourOf(name: string): string | undefined {
  let sum = 0;
  for (const letter of name) sum = (sum * 31 + letter.charCodeAt(0)) % 997;
  return COLOURS[sum % COLOURS.length];
}

/** The letters that stand for somebody without a photo. */
export function KitNameMark({ name, size = 38 }: { name: string; size?: number }) {
  return (
    <View
      aria-hidden
      style={[
        styles.mark,
        { width: size, height: size, borderRadius: size / 2, backgroundColor: colourOf(name) },
      ]}
    >
      <AppText translate={false} style={[styles.initials, { fontSize: size / 3 }]}>
        {initialsOf(name)}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  mark: { alignItems: 'center', justifyContent: 'center' },
  initials: { color: colors.textOnBrand, fontWeight: fontWeight.bold },
});
