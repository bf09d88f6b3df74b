import { StyleSheet, View } from 'react-native';
import type { PlenboQuotationTemplate } from '@/apps/korvel/offline/printing/paperRecords';
import type { TemplateColors } from '@/apps/korvel/services/quotations/papers/branchTemplates';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

/** The head of a paper, in little. */
export function PaperLook({ template }: { template: PlenboQuotationTemplate }) {
  const { primaryColor, accentColor, legalName, documentTitle, footer } = template;
  return (
    <View style={styles.paper}>
      <View style={[styles.band, { backgroundColor: primaryColor }]}>
        <AppText translate={false} numberOfLines={2} style={[styles.name, styles.white]}>
          {legalName}
        </AppText>
        <AppText translate={false} style={styles.white}>
          {documentTitle || 'QUOTATION'}
        </AppText>
      </View>
      <View style={styles.body}>
        <AppText muted variant="caption">
          Customer · Date · Reference
        </AppText>
        <View style={[styles.bar, { backgroundColor: accentColor }]} />
        <View style={[atoms.line, styles.between]}>
          <AppText variant="caption">Description</AppText>
          <AppText variant="caption">Total</AppText>
        </View>
        <AppText muted variant="caption">
          Terms and conditions
        </AppText>
        <AppText translate={!footer} variant="caption">
          {footer || 'Thank you for your business.'}
        </AppText>
      </View>
    </View>
  );
}

type Palette = TemplateColors & { id: string; label: string };

interface PalettesProps {
  palettes: readonly Palette[];
  /** The primary colour of the chosen palette. */
  chosen: string;
  disabled: boolean;
  onChoose: (palette: Palette) => void;
}

export const Palettes = ({ palettes, chosen, disabled, onChoose }: PalettesProps) => (
  <View role="radiogroup" style={atoms.wrap}>
    {palettes.map((palette) => {
      const isChosen = palette.primaryColor.toUpperCase() === chosen.toUpperCase();
      return (
        <Tappable
          key={palette.id}
          {...markChosen(isChosen)}
          disabled={disabled}
          onPress={() => isChosen || onChoose(palette)}
          style={[styles.palette, isChosen && atoms.chosen]}
        >
          <View style={atoms.line}>
            <View style={[styles.swatch, styles.long, { backgroundColor: palette.primaryColor }]} />
            <View style={[styles.swatch, { backgroundColor: palette.accentColor }]} />
          </View>
          <AppText numberOfLines={1} variant="caption" style={atoms.semibold}>
            {palette.label}
          </AppText>
        </Tappable>
      );
    })}
  </View>
);

const styles = StyleSheet.create({
  paper: {
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: '#FFFFFF',
    overflow: 'hidden',
  },
  band: { gap: 2, padding: spacing.lg },
  name: { fontSize: 17, lineHeight: 22, fontWeight: fontWeight.bold },
  white: { color: '#FFFFFF' },
  body: { gap: spacing.sm, padding: spacing.lg },
  bar: { height: 4, borderRadius: 2 },
  between: { justifyContent: 'space-between' },
  palette: {
    flexGrow: 1,
    flexBasis: 130,
    minHeight: 56,
    gap: spacing.xs,
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  swatch: { width: 22, height: 12, borderRadius: 3 },
  long: { flexGrow: 1 },
});
