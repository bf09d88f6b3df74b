import Check from 'lucide-react-native/icons/check';
import { StyleSheet, View } from 'react-native';
import { colors } from '@/ui/tokens';

/** The mark of a card that can be chosen, in the colour of the business. */
export function ChoiceMark({ chosen, accent }: { chosen: boolean; accent: string }) {
  return (
    <View style={[styles.mark, chosen && { backgroundColor: accent, borderColor: accent }]}>
      {chosen ? <Check size={15} color={colors.textOnBrand} strokeWidth={3.4} /> : null}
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
});
