import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { colors, fontWeight } from '@/ui/tokens';

/** The mark of a card that can be chosen, in the colour of the business. */
export function ChoiceMark({ chosen, accent }: { chosen: boolean; accent: string }) {
  return (
    <View style={[styles.mark, chosen && { backgroundColor: accent, borderColor: accent }]}>
      {chosen ? (
        <AppText translate={false} style={styles.check}>
          ✓
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  mark: {
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: 2,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
    alignItems: 'center',
    justifyContent: 'center',
  },
  check: { color: colors.textOnBrand, fontSize: 13, lineHeight: 16, fontWeight: fontWeight.bold },
});
