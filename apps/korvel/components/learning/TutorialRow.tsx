/*
 * Draws one lesson as a tappable row with a mark, a title and a caption. It keeps no state: the
 * parent decides whether the lesson is completed or closed and what a tap does. A closed lesson
 * gets a muted title and a notice in place of its duration, but can still be tapped.
 */
import Check from 'lucide-react-native/icons/check';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import Play from 'lucide-react-native/icons/play';
import { StyleSheet, View } from 'react-native';
import type { LearnTutorial } from '@/apps/korvel/services/learning/tutorials';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { CLOSED_LESSON } from './useOpenLessons';

export interface TutorialRowProps {
  tutorial: LearnTutorial;
  completed: boolean;
  /** Its pages are closed to whoever reads the list. */
  isClosed: boolean;
  /** Given where lessons of several modules stand together. */
  moduleLabel?: string;
  /**
   * Also called for a closed lesson, so the parent has to decide what a tap on it does.
   */
  onPress: () => void;
}

/**
 * The caption joins translated parts, so its text is not translated again. "Sales" and "3 min"
 * give "Sales · 3 min". Without a module label, the filter drops the empty part and no dot is left
 * in front.
 */
export function TutorialRow({ tutorial, completed, isClosed, moduleLabel, onPress }: TutorialRowProps) {
  const say = useVisibleText();
  const { title, duration } = tutorial;
  // Completion alone chooses the mark, so a finished lesson keeps its check after its pages are
  // closed.
  const Mark = completed ? Check : Play;
  return (
    <Tappable
      aria-label={completed ? fillText('{name}, done', { name: say(title) }) : title}
      onPress={onPress}
      testID={`lesson-${tutorial.id}`}
      hoveredStyle={atoms.softer}
      style={styles.row}
    >
      <View style={[styles.mark, completed && atoms.soft]}>
        <Mark size={18} color={completed ? colors.brand : colors.textMuted} />
      </View>
      <View style={atoms.words}>
        <AppText style={[styles.title, (completed || isClosed) && atoms.muted]}>{title}</AppText>
        <AppText translate={false} muted variant="caption">
          {[moduleLabel && say(moduleLabel), say(isClosed ? CLOSED_LESSON : duration)]
            .filter(Boolean)
            .join(' · ')}
        </AppText>
      </View>
      <ChevronRight size={18} color={colors.textMuted} />
    </Tappable>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
    borderTopWidth: 1,
    borderColor: colors.border,
  },
  mark: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.pill,
    backgroundColor: colors.background,
  },
  title: { fontSize: 15, lineHeight: 20, fontWeight: fontWeight.semibold },
});
