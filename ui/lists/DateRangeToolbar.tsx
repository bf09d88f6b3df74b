/*
 * Lets somebody set a range of dates, by two fields or from a menu of presets, and export what
 * lies in it. The dates belong to the caller: every change goes out through `onFromChange` and
 * `onToChange` and comes back as `from` and `to`. The toolbar itself keeps only whether the menu
 * is open and how wide it was drawn, by which it picks its sizes.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { DateInput } from '@/ui/forms/DateInput';
import { opensDialog, Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, sizing, spacing } from '@/ui/tokens';
import { ChoiceMenu } from './ChoiceMenu';
import { listDatePresets, nameDateRange } from './datePresets';
import { ExportMenuButton } from './ExportMenu';

export interface DateRangeExportToolbarProps {
  /** "YYYY-MM-DD" */
  from: string;
  /**
   * Written like `from`.
   */
  to: string;
  onFromChange: (value: string) => void;
  onToChange: (value: string) => void;
  /** Without it there is no "Apply" button. */
  onApply?: () => void;
  /**
   * Has an effect only together with `onApply`.
   */
  applyDisabled?: boolean;
  onCsv: () => void;
  /** Absent: there is no such file. */
  onXlsx?: () => void;
  onPdf: () => void;
  fromLabel?: string;
  toLabel?: string;
  /** Offers the presets that lie ahead. */
  upcoming?: boolean;
  /** Offers today alone. */
  withToday?: boolean;
}

export function DateRangeExportToolbar({
  from,
  to,
  onFromChange,
  onToChange,
  onApply,
  applyDisabled = false,
  onCsv,
  onXlsx,
  onPdf,
  fromLabel = 'From',
  toLabel = 'To',
  upcoming = false,
  withToday = false,
}: DateRangeExportToolbarProps) {
  // The toolbar's own width, not that of the window, since it may stand in a narrow column. It is
  // 0 until the first layout, and until then the full sizes are drawn.
  const [width, setWidth] = useState(0);
  const [choosing, setChoosing] = useState(false);
  // At 560 everything is full, at 500 compact, at 360 both flags are set. Styles for the narrowest
  // case therefore only add to the compact ones: "Apply" keeps the height of 42 and goes from 70
  // to 58 in least width.
  const compact = width > 0 && width < 560;
  const veryCompact = width > 0 && width < 380;
  // The narrowest case is asked first, as `compact` is true there as well.
  const gap = veryCompact ? 4 : compact ? 6 : spacing.sm;
  const closePresets = () => setChoosing(false);
  // Caption and menu get the same `upcoming` and `withToday`. Keep them alike, or the button could
  // name a preset that the menu doesn't list.
  return (
    <View
      onLayout={(event) => setWidth(Math.round(event.nativeEvent.layout.width))}
      style={[styles.toolbar, { gap }]}
    >
      <View style={[styles.line, { gap }]}>
        <Tappable
          {...opensDialog}
          onPress={() => setChoosing(true)}
          hoveredStyle={styles.presetHovered}
          pressedStyle={styles.presetPressed}
          style={[styles.preset, compact && styles.presetCompact]}
        >
          <AppText
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.72}
            style={[styles.caption, compact && styles.captionCompact]}
          >
            {`${nameDateRange({ from, to }, upcoming, withToday)} ▾`}
          </AppText>
        </Tappable>
        <ExportMenuButton onCsv={onCsv} onXlsx={onXlsx} onPdf={onPdf} compact={compact} />
      </View>
      <View style={[styles.line, styles.dates, { gap }]}>
        <View style={atoms.fill}>
          <DateInput label={fromLabel} value={from} onChange={onFromChange} compact={compact} />
        </View>
        <View style={atoms.fill}>
          <DateInput label={toLabel} value={to} onChange={onToChange} compact={compact} />
        </View>
        {onApply ? (
          <Tappable
            aria-label="Apply date range"
            disabled={applyDisabled}
            onPress={onApply}
            hoveredStyle={styles.applyHovered}
            style={[
              styles.apply,
              compact ? styles.applyCompact : styles.applyBesideFullDates,
              veryCompact && styles.applyVeryCompact,
              applyDisabled && styles.applyDisabled,
            ]}
          >
            <AppText numberOfLines={1} style={[styles.applyLabel, compact && styles.captionCompact]}>
              Apply
            </AppText>
          </Tappable>
        ) : null}
      </View>
      <ChoiceMenu
        visible={choosing}
        title="Date range"
        closeName="Close date presets"
        onClose={closePresets}
        choices={listDatePresets(upcoming, withToday).map((preset) => ({
          key: preset.key,
          label: preset.label,
          // A preset reaches the caller just as two typed dates would. `onApply` is not called, so
          // where there is an "Apply" button it still has to be pressed.
          onPress() {
            onFromChange(preset.from);
            // Follows in the same press, before anything is drawn again. A caller that keeps both
            // dates in one object has to build on the previous state here, or this call undoes the
            // one before.
            onToChange(preset.to);
            closePresets();
          },
        }))}
      />
    </View>
  );
}

/**
 * `toolbar` fills its parent, so that the measured width doesn't hang on the sizes picked by it.
 * `dates` comes after `line` and aligns at the bottom instead of stretching, which puts "Apply"
 * beside the fields and not beside their labels. `minWidth: 0` lets the preset button get narrower
 * than its caption, which then shrinks to as little as 0.72 of its size.
 */
const styles = StyleSheet.create({
  toolbar: { width: '100%' },
  line: { flexDirection: 'row', alignItems: 'stretch' },
  dates: { alignItems: 'flex-end' },
  preset: {
    flex: 1,
    minWidth: 0,
    minHeight: sizing.buttonHeight,
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  presetCompact: { minHeight: 42, paddingHorizontal: 10 },
  presetHovered: { borderColor: colors.hover },
  presetPressed: { opacity: 0.72 },
  caption: { color: colors.text, fontSize: fontSize.body, fontWeight: fontWeight.semibold },
  captionCompact: { fontSize: 11, lineHeight: 15 },
  apply: {
    minHeight: 48,
    minWidth: 112,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.sm,
    borderRadius: radii.md,
    backgroundColor: colors.brand,
  },
  // The date fields in their full size keep some space below them.
  applyBesideFullDates: { marginBottom: 8 },
  applyCompact: { minHeight: 42, minWidth: 70 },
  applyVeryCompact: { minWidth: 58 },
  applyHovered: { backgroundColor: colors.brandDark },
  applyDisabled: { opacity: 0.45 },
  applyLabel: { color: colors.textOnBrand, fontSize: fontSize.body, fontWeight: fontWeight.semibold },
});
