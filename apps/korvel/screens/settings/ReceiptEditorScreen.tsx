import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { ReceiptLivePreview } from '@/apps/korvel/components/printing/ReceiptLivePreview';
import { ChoiceRow, ToggleRow } from '@/apps/korvel/components/settings/SettingRows';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import {
  normalizeReceiptLayout,
  type PaperWidth,
  type ReceiptBlockKey,
  type ReceiptBlockStyle,
  type ReceiptLayout,
} from '@/apps/korvel/offline/printing/receiptTemplate';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import type { PrinterSettings } from '@/apps/korvel/services/printing/printingStores';
import { saveReceiptSettings } from '@/apps/korvel/services/settings/businessSettings';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { SettingsPage } from './SettingsPage';
import { useReceiptSettings } from './useReceiptSettings';

const BLOCKS: Readonly<Record<ReceiptBlockKey, string>> = {
  branding: 'Store header & logo',
  title: 'Receipt title',
  identity: 'Receipt details',
  items: 'Purchased items',
  totals: 'Totals',
  payment: 'Payment details',
  visitLinks: 'Visit Us QR codes',
  transactionCode: 'Scan to Find Transaction',
  footer: 'Footer',
};
const PAPERS: ReadonlyArray<{ key: PaperWidth; label: string }> = [
  { key: '58mm', label: '58mm' },
  { key: '80mm', label: '80mm' },
];
const ALIGNS: ReadonlyArray<{ key: ReceiptBlockStyle['align']; label: string }> = [
  { key: 'left', label: 'Left' },
  { key: 'center', label: 'Centre' },
  { key: 'right', label: 'Right' },
];
/** A receipt printer has two sizes that leave the amounts their columns. */
const SIZES: ReadonlyArray<{ key: 'm' | 'l'; label: string }> = [
  { key: 'm', label: 'Normal' },
  { key: 'l', label: 'Tall' },
];
const SPACINGS: ReadonlyArray<{ key: ReceiptBlockStyle['height']; label: string }> = [
  { key: 'compact', label: 'Tight' },
  { key: 'normal', label: 'Normal' },
  { key: 'large', label: 'Roomy' },
];
const QR = { least: 56, most: 180, step: 8 };

/** Gives the receipt of this branch its order and its looks, on the very paper. */
export function ReceiptEditorScreen() {
  const shown = useReceiptSettings();
  return (
    <KorvelShell
      title="Receipt designer"
      subtitle="Changes appear immediately and match thermal output."
      fillHeight
      showHeader
    >
      {shown ? <Designer {...shown} /> : <LoadingSpinner />}
    </KorvelShell>
  );
}

function Designer({ profile, printer }: { profile: BusinessProfile; printer: PrinterSettings }) {
  const say = useVisibleText();
  const [selected, select] = useState<ReceiptBlockKey>('branding');
  const [saved, setSaved] = useState(false);
  const form = useForm<{ receiptWidth: PaperWidth; layout: ReceiptLayout }>({
    start: {
      receiptWidth: printer.receiptWidth,
      layout: normalizeReceiptLayout(printer.receiptTemplate.layout),
    },
    save: (_, changed) => saveReceiptSettings(changed),
    onSaved: () => setSaved(true),
  });
  const { receiptWidth, layout } = form.values;
  const block = layout.blocks[selected];

  const change = (part: Partial<ReceiptLayout>) => form.change({ layout: { ...layout, ...part } });
  const style = (part: Partial<ReceiptBlockStyle>) =>
    change({ blocks: { ...layout.blocks, [selected]: { ...block, ...part } } });

  function move(key: ReceiptBlockKey, places: number) {
    const order = layout.order.filter((other) => other !== key);
    order.splice(layout.order.indexOf(key) + places, 0, key);
    select(key);
    change({ order });
  }

  return (
    <SettingsPage
      form={form}
      saved={saved}
      beside={
        <ReceiptLivePreview
          profile={profile}
          paperSize={receiptWidth}
          fields={printer.receiptTemplate.fields}
          // Until somebody arranges the receipt, it prints as it always did.
          layout={form.isChanged ? layout : printer.receiptTemplate.layout}
        />
      }
    >
      <KitSectionCard title="Receipt sections">
        <View>
          {layout.order.map((key, place) => {
            const name = say(BLOCKS[key]);
            return (
              <View key={key} style={[styles.block, key === selected && atoms.soft]}>
                <Tappable
                  role="radio"
                  aria-checked={key === selected}
                  onPress={() => select(key)}
                  style={styles.blockName}
                >
                  <AppText style={key === selected && styles.selected}>{BLOCKS[key]}</AppText>
                </Tappable>
                {key === selected ? (
                  <>
                    <KitIconButton
                      aria-label={fillText('Move {name} up', { name })}
                      icon={<AppText translate={false}>↑</AppText>}
                      disabled={place === 0}
                      onPress={() => move(key, -1)}
                    />
                    <KitIconButton
                      aria-label={fillText('Move {name} down', { name })}
                      icon={<AppText translate={false}>↓</AppText>}
                      disabled={place === layout.order.length - 1}
                      onPress={() => move(key, 1)}
                    />
                  </>
                ) : null}
              </View>
            );
          })}
        </View>
      </KitSectionCard>
      <KitSectionCard title={BLOCKS[selected]}>
        <View style={atoms.gapMd}>
          <ChoiceRow
            label="Place"
            options={ALIGNS}
            chosen={block.align}
            onChoose={(align) => style({ align })}
          />
          <ChoiceRow
            label="Letters"
            options={SIZES}
            chosen={['l', 'xl', 'xxl'].includes(block.fontSize) ? 'l' : 'm'}
            onChoose={(fontSize) => style({ fontSize })}
          />
          <ToggleRow label="Bold" value={block.bold} onToggle={() => style({ bold: !block.bold })} />
          <ToggleRow
            label="Underlined"
            value={block.underline}
            onToggle={() => style({ underline: !block.underline })}
          />
          <ChoiceRow
            label="Space around it"
            options={SPACINGS}
            chosen={block.height}
            onChoose={(height) => style({ height })}
          />
        </View>
      </KitSectionCard>
      <KitSectionCard title="Whole receipt">
        <View style={atoms.gapMd}>
          <ChoiceRow
            label="Paper width"
            options={PAPERS}
            chosen={receiptWidth}
            onChoose={(next) => form.change({ receiptWidth: next })}
          />
          <ToggleRow
            label="Lines between the sections"
            value={layout.showSectionDividers}
            onToggle={() => change({ showSectionDividers: !layout.showSectionDividers })}
          />
          <View style={atoms.lineMd}>
            <AppText style={[atoms.fill, atoms.semibold]}>Size of the QR codes</AppText>
            <KitIconButton
              aria-label="Smaller QR codes"
              icon={<AppText translate={false}>−</AppText>}
              disabled={layout.qrSize <= QR.least}
              onPress={() => change({ qrSize: Math.max(QR.least, layout.qrSize - QR.step) })}
            />
            <AppText translate={false} style={styles.size}>
              {layout.qrSize}
            </AppText>
            <KitIconButton
              aria-label="Larger QR codes"
              icon={<AppText translate={false}>+</AppText>}
              disabled={layout.qrSize >= QR.most}
              onPress={() => change({ qrSize: Math.min(QR.most, layout.qrSize + QR.step) })}
            />
          </View>
        </View>
      </KitSectionCard>
    </SettingsPage>
  );
}

const styles = StyleSheet.create({
  block: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xs,
    // As high with its arrows as without.
    minHeight: 54,
    paddingVertical: 3,
    paddingHorizontal: spacing.xs,
    borderRadius: radii.md,
  },
  blockName: { flex: 1, minHeight: 44, justifyContent: 'center', paddingHorizontal: spacing.sm },
  selected: { fontWeight: fontWeight.bold, color: colors.brandDark },
  size: { minWidth: 32, textAlign: 'center', fontVariant: ['tabular-nums'] },
});
