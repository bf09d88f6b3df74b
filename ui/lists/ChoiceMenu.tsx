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
  asTyped?: 'title';
  closeName: string;
  choices: ReadonlyArray<{
    key: string;
    label: string;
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
        {choices.map((choice) => (
          <Tappable
            key={choice.key}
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
