/*
 * Shows the card at the end of a walkthrough, with words chosen by the walkthrough's id. The
 * button and the layer's own way of closing both call onClose, so the caller learns of the end in
 * one way whichever is used. The mark is wrapped in a guided area under the name FINISHED, through
 * which other code can find the card among the targets.
 */
import { StyleSheet } from 'react-native';
import { SuccessMark } from '@/apps/korvel/components/pos/completion/SuccessMark';
import { FIRST_SALE, TOUR } from '@/apps/korvel/services/learning/learningStores';
import { inBoth } from '@/platform/values/inBoth';
import { AppText } from '@/ui/AppText';
import { GuidedArea } from '@/ui/context/GuidedArea';
import { KitButton } from '@/ui/kit/KitButton';
import { ModalLayer } from '@/ui/ModalLayer';
import { colors, fontWeight, radii, shadows, spacing } from '@/ui/tokens';

/**
 * The words for a lesson without its own entry below. They say that nothing counts, so they fit
 * only walkthroughs that run in the practice shop. Each text is given in English and Tagalog
 * together.
 */
const practised = {
  title: inBoth('You did it!', 'Nagawa mo!'),
  text: inBoth(
    'This was practice: nothing of it counts. Your own shop works the same way.',
    'Praktis lang ito: walang bibilangin. Ganito rin sa sarili mong tindahan.',
  ),
  button: inBoth('Go to my shop', 'Pumunta sa tindahan ko'),
};

/**
 * Ids that need other words. The first sale changes only the title and keeps the rest of the
 * practice text; the tour replaces all three, because it runs in the user's own shop and is no
 * practice. Partial makes a lookup possibly undefined, so the compiler asks for the fallback.
 */
const words: Readonly<Partial<Record<string, typeof practised>>> = {
  [FIRST_SALE]: {
    ...practised,
    title: inBoth('You can sell now!', 'Marunong ka nang magbenta!'),
  },
  [TOUR]: {
    title: inBoth('You know your way now!', 'Kabisado mo na!'),
    text: inBoth(
      'You have seen every page. Lessons for each are in the Support Hub.',
      'Nakita mo na ang lahat ng page. May aralin para sa bawat isa sa Support Hub.',
    ),
    button: inBoth('Done', 'Tapos na'),
  },
};

/** The card's name for whoever looks whether it is on top. */
export const FINISHED = 'walkthrough:finished';

/** The end of a walkthrough. */
export function FinishedCard({ id, onClose }: { id: string; onClose: () => void }) {
  // An unknown id isn't an error: a new lesson gets the practice words until it has an entry of
  // its own.
  const { title, text, button } = words[id] ?? practised;
  return (
    <ModalLayer visible onClose={onClose} name={title} closeName="Close" style={styles.card}>
      <GuidedArea target={FINISHED} style={styles.mark}>
        <SuccessMark isVoided={false} />
      </GuidedArea>
      <AppText role="heading" style={styles.title}>
        {title}
      </AppText>
      <AppText style={styles.text}>{text}</AppText>
      <KitButton label={button} onPress={onClose} />
    </ModalLayer>
  );
}

/**
 * The card fills a narrow screen and stops growing at 400.
 */
const styles = StyleSheet.create({
  card: {
    ...shadows.drawer,
    width: '100%',
    maxWidth: 400,
    gap: spacing.md,
    padding: spacing.xxl,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
  },
  mark: { alignItems: 'center' },
  title: { fontSize: 24, lineHeight: 30, fontWeight: fontWeight.bold, textAlign: 'center' },
  text: { fontSize: 16, lineHeight: 23, textAlign: 'center' },
});
