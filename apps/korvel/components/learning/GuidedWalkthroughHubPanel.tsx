import Check from 'lucide-react-native/icons/check';
import { Image, ScrollView, StyleSheet, View } from 'react-native';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { FIRST_SALE } from '@/apps/korvel/services/learning/learningStores';
import { menuPictures } from '@/apps/korvel/services/shell/menuPictures';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { useGuidedWalkthrough } from '@/ui/context/guidedWalkthrough';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const POINTS = [
  'Explains what every Main Menu icon is for',
  'Waits for you to tap each highlighted real icon',
  'Pause anytime and resume later',
];

/** The place to begin for somebody who has never used a till. */
export function GuidedWalkthroughHubPanel() {
  const { ready, savedStatus, totalSteps, start, restart, startTask } = useGuidedWalkthrough();
  const sells = useCan('pos.use');
  const hasBegun = savedStatus === 'paused' || savedStatus === 'completed';
  return (
    <ScrollView contentContainerStyle={styles.page}>
      {sells ? (
        <View style={[styles.card, styles.first]}>
          <View style={atoms.lineMd}>
            <Image source={menuPictures.pos} resizeMode="contain" aria-hidden style={styles.picture} />
            <AppText role="heading" style={styles.title}>
              Make your first sale
            </AppText>
          </View>
          <AppText style={styles.text}>
            Never used a till? Sell one thing and print its receipt, step by step. It is practice: nothing of
            it counts.
          </AppText>
          <KitButton
            label="Show me how"
            disabled={!ready}
            onPress={() => startTask({ id: FIRST_SALE, title: 'Make your first sale' }, '/korvel/pos', 'POS')}
          />
        </View>
      ) : null}
      <View style={styles.card}>
        <View style={atoms.lineMd}>
          <View aria-hidden style={styles.mark}>
            <AppText translate={false} style={styles.question}>
              ?
            </AppText>
          </View>
          <AppText role="heading" style={styles.title}>
            Guided Walkthrough for New Users
          </AppText>
        </View>
        <AppText style={styles.text}>
          {fillText(
            'Learn by using the actual app. The guide covers all {count} Main Menu icons available to your role, explains each purpose, and opens every real screen.',
            { count: totalSteps },
          )}
        </AppText>
        {POINTS.map((point) => (
          <View key={point} style={styles.point}>
            <Check size={18} color={colors.brand} />
            <AppText style={styles.pointText}>{point}</AppText>
          </View>
        ))}
        <KitButton
          tone="secondary"
          label={
            !ready
              ? 'Loading guide…'
              : savedStatus === 'paused'
                ? 'Resume walkthrough'
                : savedStatus === 'completed'
                  ? 'Replay walkthrough'
                  : 'Start guided walkthrough'
          }
          disabled={!ready}
          onPress={start}
        />
        {hasBegun ? <KitButton tone="quiet" label="Restart from the beginning" onPress={restart} /> : null}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { gap: spacing.md, padding: spacing.md, width: '100%', maxWidth: 640, alignSelf: 'center' },
  card: { gap: spacing.md, padding: spacing.lg, borderRadius: radii.xl, ...cardSurface },
  first: { borderWidth: 1.5, borderColor: colors.brand, backgroundColor: colors.accentSofter },
  picture: { width: 56, height: 56 },
  mark: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.pill,
    backgroundColor: colors.accentSoft,
  },
  question: { color: colors.brand, fontSize: 26, lineHeight: 32, fontWeight: fontWeight.bold },
  title: { flex: 1, fontSize: 19, lineHeight: 25, fontWeight: fontWeight.bold },
  text: { fontSize: 15, lineHeight: 22 },
  point: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.sm },
  pointText: { flex: 1, fontSize: 14, lineHeight: 20 },
});
