import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { useRovingFocus } from '@/ui/rovingFocus';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';
import { clockParts, hours, minutes } from './clockTime';
import { PickerActions, pickerActionStyles } from './PickerActions';

export interface ClockCardProps {
  title: string;
  value: string;
  allowClear: boolean;
  /** "HH:MM", or the empty text from "Clear". */
  onChoose: (value: string) => void;
}

export function ClockCard({ title, value, allowClear, onChoose }: ClockCardProps) {
  const [pending, setPending] = useState(() => clockParts(value));
  const { hour, minute } = pending;
  const t = useKeyedText();
  return (
    <>
      <View style={styles.header}>
        <View style={atoms.fill}>
          <AppText role="heading" numberOfLines={1} style={styles.title}>
            {title}
          </AppText>
          <AppText style={styles.subtitle}>Select an hour and exact minute</AppText>
        </View>
        <View style={styles.pill}>
          <AppText aria-live="polite" style={styles.pillText}>
            {hour}:{minute}
          </AppText>
        </View>
      </View>
      <View style={styles.columns}>
        <ClockList
          caption="Hour"
          entries={hours}
          chosen={hour}
          onChoose={(next) => setPending({ hour: next, minute })}
        />
        <ClockList
          caption="Minute"
          entries={minutes}
          chosen={minute}
          onChoose={(next) => setPending({ hour, minute: next })}
        />
      </View>
      <PickerActions onClear={allowClear ? () => onChoose('') : undefined}>
        <Tappable
          onPress={() => onChoose(`${hour}:${minute}`)}
          style={[pickerActionStyles.action, styles.takeTime]}
        >
          <AppText style={[pickerActionStyles.label, styles.takeTimeLabel]}>
            {t('use_time')} {hour}:{minute}
          </AppText>
        </Tappable>
      </PickerActions>
    </>
  );
}

interface ClockListProps {
  caption: 'Hour' | 'Minute';
  entries: readonly string[];
  chosen: string;
  onChoose: (entry: string) => void;
}

const ENTRY_HEIGHT = 44;
const ENTRY_MARGIN = 3;

function ClockList({ caption, entries, chosen, onChoose }: ClockListProps) {
  const list = useRef<ScrollView>(null);
  // The list begins with what comes before the chosen entry in sight: ten in the morning lies below the fold,
  // and nobody sees that it is chosen.
  const [start] = useState(() => (entries.indexOf(chosen) - 2) * (ENTRY_HEIGHT + 2 * ENTRY_MARGIN));
  const focusProps = useRovingFocus({ count: entries.length, current: entries.indexOf(chosen) });
  return (
    <View style={atoms.fill}>
      <AppText style={styles.caption}>{caption}</AppText>
      <ScrollView
        ref={list}
        onContentSizeChange={() => list.current?.scrollTo({ y: Math.max(0, start), animated: false })}
        style={styles.list}
        nestedScrollEnabled
        role="radiogroup"
        aria-label={caption}
      >
        {entries.map((entry, index) => {
          const isChosen = entry === chosen;
          return (
            <Tappable
              key={entry}
              {...focusProps(index)}
              role="radio"
              aria-checked={isChosen}
              onPress={() => onChoose(entry)}
              hoveredStyle={!isChosen && atoms.soft}
              pressedStyle={styles.entryPressed}
              style={[styles.entry, isChosen && styles.entryChosen]}
            >
              <AppText style={[styles.entryText, isChosen && styles.entryTextChosen]}>{entry}</AppText>
            </Tappable>
          );
        })}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, marginBottom: spacing.md },
  title: { color: colors.text, fontSize: 16, lineHeight: 21, fontWeight: fontWeight.bold },
  subtitle: { color: colors.textMuted, fontSize: fontSize.caption, lineHeight: 15 },
  pill: {
    borderRadius: radii.pill,
    backgroundColor: colors.accentSoft,
    paddingHorizontal: 14,
    paddingVertical: 7,
  },
  pillText: {
    color: colors.brandDark,
    fontSize: 16,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  columns: { flexShrink: 1, flexDirection: 'row', gap: spacing.md },
  caption: {
    marginBottom: 6,
    color: colors.textMuted,
    fontSize: 10,
    lineHeight: 14,
    letterSpacing: 0.6,
    fontWeight: fontWeight.semibold,
    textTransform: 'uppercase',
    textAlign: 'center',
  },
  list: {
    height: 270,
    flexGrow: 0,
    flexShrink: 1,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surfaceSubtle,
  },
  entry: {
    minHeight: ENTRY_HEIGHT,
    alignItems: 'center',
    justifyContent: 'center',
    margin: ENTRY_MARGIN,
    borderRadius: radii.sm,
  },
  entryPressed: { opacity: 0.72 },
  entryChosen: { backgroundColor: colors.brand },
  entryText: {
    color: colors.text,
    fontSize: 15,
    fontWeight: fontWeight.medium,
    fontVariant: ['tabular-nums'],
  },
  entryTextChosen: { color: colors.textOnBrand, fontWeight: fontWeight.bold },
  takeTime: { backgroundColor: colors.brand, minWidth: 124 },
  takeTimeLabel: { color: colors.textOnBrand, fontWeight: fontWeight.bold },
});
