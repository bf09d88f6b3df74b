import { Fragment, type ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ModalLayer } from '@/ui/ModalLayer';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, shadows, spacing } from '@/ui/tokens';

export interface ChoiceMenuProps {
  visible: boolean;
  title: string;
  asTyped?: 'title';
  closeName: string;
  choices: ReadonlyArray<{
    key: string;
    label: string;
    /** The first choice of each part has its name above it. */
    part?: string;
    /** Below the label. */
    note?: string;
    icon?: ReactNode;
    onPress: () => void;
  }>;
  /**
   * A word other than "Cancel" for closing the menu, where one of the choices calls something off and would
   * read the same.
   */
  closeLabel?: string;
  onClose: () => void;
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
        {choices.map((choice, place) => (
          <Fragment key={choice.key}>
            {choice.part && choice.part !== choices[place - 1]?.part ? (
              <AppText role="heading" muted variant="caption" style={styles.part}>
                {choice.part}
              </AppText>
            ) : null}
            <Tappable
              onPress={choice.onPress}
              hoveredStyle={atoms.softer}
              pressedStyle={atoms.soft}
              style={styles.entry}
            >
              {choice.icon}
              <View style={atoms.words}>
                <AppText style={styles.entryLabel}>{choice.label}</AppText>
                {choice.note ? (
                  <AppText muted variant="caption">
                    {choice.note}
                  </AppText>
                ) : null}
              </View>
            </Tappable>
          </Fragment>
        ))}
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

const styles = StyleSheet.create({
  card: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '88%',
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
  part: { paddingHorizontal: spacing.md, paddingTop: spacing.md, paddingBottom: 2 },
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
  foot: {
    marginTop: spacing.xs,
    paddingTop: spacing.xs,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
  cancel: { justifyContent: 'center' },
  cancelLabel: { color: colors.textMuted, fontSize: fontSize.subtitle, fontWeight: fontWeight.semibold },
});
