import SlidersHorizontal from 'lucide-react-native/icons/sliders-horizontal';
import { StyleSheet, View } from 'react-native';
import type { PlenboQuotationTemplate } from '@/apps/korvel/offline/printing/paperRecords';
import {
  type PaperIdentity,
  PLENBO_PDF_TEMPLATE_PALETTES,
  pdfTemplateColors,
  savePdfTemplateColors,
} from '@/apps/korvel/services/quotations/papers/branchTemplates';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { KitButton } from '@/ui/kit/KitButton';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import type { RunOutput } from './useOutputActions';

interface LookChoiceProps {
  identity: PaperIdentity;
  template: PlenboQuotationTemplate;
  isBusy: boolean;
  run: RunOutput;
  onChosen: (template: PlenboQuotationTemplate) => void;
  /** Logo, words and signatures. */
  onMore: () => void;
}

/** The colours of the branch's papers, a tap each. */
export function LookChoice({ identity, template, isBusy, run, onChosen, onMore }: LookChoiceProps) {
  const current = pdfTemplateColors(template).primaryColor;
  return (
    <View style={styles.card}>
      <View style={atoms.line}>
        <AppText style={[atoms.fill, atoms.bold]}>Color</AppText>
        <KitButton
          compact
          tone="quiet"
          label="Logo, signatures, texts"
          icon={<SlidersHorizontal size={16} color={colors.brand} />}
          onPress={onMore}
        />
      </View>
      <View style={styles.colors}>
        {PLENBO_PDF_TEMPLATE_PALETTES.map(({ id, label, primaryColor, accentColor }) => {
          const isChosen = primaryColor.toUpperCase() === current.toUpperCase();
          return (
            <Tappable
              key={id}
              aria-label={label}
              {...markChosen(isChosen)}
              disabled={isBusy}
              onPress={() =>
                run('template', async () => {
                  onChosen(await savePdfTemplateColors(identity, { primaryColor, accentColor }));
                  return fillText('{label} saved on this device. It remains available offline.', { label });
                })
              }
              style={[styles.choice, isChosen && { borderColor: primaryColor }]}
            >
              <View style={[styles.half, { backgroundColor: primaryColor }]} />
              <View style={[styles.half, { backgroundColor: accentColor }]} />
            </Tappable>
          );
        })}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: spacing.sm, padding: spacing.lg, borderRadius: radii.lg, ...cardSurface },
  colors: { flexDirection: 'row', justifyContent: 'space-between' },
  choice: {
    width: 44,
    height: 44,
    flexDirection: 'row',
    overflow: 'hidden',
    borderRadius: radii.pill,
    borderWidth: 4,
    borderColor: colors.surface,
  },
  half: { flex: 1 },
});
