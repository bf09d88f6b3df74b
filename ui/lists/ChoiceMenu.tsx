/*
 * Shows a title, a scrolling list of choices and a button for closing in a `ModalLayer`. Choices
 * that name a `part` are gathered under a heading and stand two in a row; the others fill a line
 * each. The menu keeps no state: the caller decides by `visible` whether it is open, and has to
 * turn that off when `onClose` is called.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ModalLayer } from '@/ui/ModalLayer';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, shadows, spacing } from '@/ui/tokens';

export interface ChoiceMenuProps {
  visible: boolean;
  title: string;
  /**
   * Set when the title is something that somebody typed, such as a name: it is then drawn without
   * being translated.
   */
  asTyped?: 'title';
  closeName: string;
  /**
   * Shown in the order given. Those of one part must follow each other, or its heading appears
   * twice.
   */
  choices: ReadonlyArray<{
    /**
     * Has to be unique in the whole menu, since the first key of a part also serves as the key of
     * its group.
     */
    key: string;
    label: string;
    /** The name above it and its neighbours. Such a menu is long: two stand side by side, so that a phone shows all of them. */
    part?: string;
    /** Below the label. */
    note?: string;
    icon?: ReactNode;
    /**
     * The menu doesn't close by itself after a choice. A handler that wants it gone has to see to
     * that, as those of the date presets do.
     */
    onPress: () => void;
  }>;
  /**
   * A word other than "Cancel" for closing the menu, where one of the choices calls something off and would
   * read the same.
   */
  closeLabel?: string;
  /**
   * Called by the button at the foot, and handed to the layer for its own ways of closing.
   */
  onClose: () => void;
}

type Choices = ChoiceMenuProps['choices'];

/** Choices that follow each other and have the same name above them. */
function partsOf(choices: Choices): Choices[] {
  // Parts named A, A, B, A give three groups, [A, A], [B] and [A], as only neighbours are joined.
  // Choices without a part are alike in that and share a group too. No choices give no groups.
  const parts: Array<Array<Choices[number]>> = [];
  for (const choice of choices) {
    const last = parts.at(-1);
    // A group is never empty, as it starts with a choice, so its first entry speaks for all of it.
    if (last && last[0]?.part === choice.part) last.push(choice);
    else parts.push([choice]);
  }
  return parts;
}

/** A few actions or values to choose from, over the dimmed screen. */
export function ChoiceMenu({
  visible,
  title,
  asTyped,
  closeName,
  choices,
  closeLabel = 'Cancel',
  onClose,
}: ChoiceMenuProps) {
  return (
    <ModalLayer visible={visible} onClose={onClose} name={title} closeName={closeName} style={styles.card}>
      <AppText role="heading" translate={!asTyped} style={styles.title}>
        {title}
      </AppText>
      <ScrollView style={styles.list}>
        {partsOf(choices).map((entries) => {
          // The same for all entries of the group. It decides on the heading, the rows of two and
          // the smaller labels together.
          const part = entries[0]?.part;
          return (
            <View key={entries[0]?.key}>
              {part ? (
                <AppText role="heading" muted variant="caption" style={styles.partName}>
                  {part}
                </AppText>
              ) : null}
              <View style={part ? styles.part : undefined}>
                {entries.map(({ key, label, note, icon, onPress }) => (
                  <Tappable
                    key={key}
                    onPress={onPress}
                    hoveredStyle={atoms.softer}
                    pressedStyle={atoms.soft}
                    style={[styles.entry, part && styles.half]}
                  >
                    {icon}
                    <View style={atoms.words}>
                      <AppText style={[styles.entryLabel, part && styles.halfLabel]}>{label}</AppText>
                      {note ? (
                        <AppText muted variant="caption">
                          {note}
                        </AppText>
                      ) : null}
                    </View>
                  </Tappable>
                ))}
              </View>
            </View>
          );
        })}
      </ScrollView>
      <View style={styles.foot}>
        <Tappable
          onPress={onClose}
          hoveredStyle={atoms.softer}
          pressedStyle={atoms.soft}
          style={[styles.entry, styles.cancel]}
        >
          <AppText style={styles.cancelLabel}>{closeLabel}</AppText>
        </Tappable>
      </View>
    </ModalLayer>
  );
}

/**
 * `card` ends at 92% of the height. Of what stands in it, only `list` may shrink, so a long menu
 * scrolls while title and foot stay in view; without `flexShrink` it would push the foot out. Two
 * entries of 49% leave 2% between them, which `space-between` puts in the middle, and an odd last
 * one stays at the left. `half` comes after `entry` in the style list and so overrides its height
 * and padding.
 */
const styles = StyleSheet.create({
  card: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '92%',
    padding: spacing.sm,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
    ...shadows.card,
  },
  title: {
    paddingHorizontal: spacing.md,
    paddingTop: spacing.md,
    paddingBottom: spacing.sm,
    color: colors.text,
    fontSize: 16,
    fontWeight: fontWeight.bold,
  },
  partName: { paddingHorizontal: spacing.md, paddingTop: spacing.sm, paddingBottom: spacing.xs },
  part: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 5 },
  list: { flexGrow: 0, flexShrink: 1 },
  entry: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
  },
  entryLabel: { color: colors.text, fontSize: fontSize.subtitle, fontWeight: fontWeight.medium },
  half: {
    width: '49%',
    minHeight: 44,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderWidth: 1,
    borderColor: colors.border,
  },
  halfLabel: { fontSize: fontSize.body, lineHeight: 17 },
  foot: {
    marginTop: spacing.xs,
    paddingTop: spacing.xs,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
  cancel: { justifyContent: 'center' },
  cancelLabel: { color: colors.textMuted, fontSize: fontSize.subtitle, fontWeight: fontWeight.semibold },
});
