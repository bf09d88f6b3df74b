import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/records';
import {
  buildRoofingDocument,
  resolveAdvanceOrderDocumentTransaction,
  type SaleDocumentKind,
} from '@/apps/korvel/services/hardware/saleDocuments';
import { notify } from '@/platform/device/dialogs';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { HardwareDetailIcon } from '@/ui/icons/HardwareDetailIcon';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { PanelFrame } from './PanelFrame';

const DOCUMENTS: ReadonlyArray<{ kind: SaleDocumentKind; label: string }> = [
  { kind: 'sales', label: 'Sales Contract' },
  { kind: 'customer', label: 'Customer Receipt' },
  { kind: 'delivery', label: 'Delivery Receipt' },
  { kind: 'pickup', label: 'Pickup Receipt' },
  { kind: 'cutting', label: 'Cutting List' },
  { kind: 'owner', label: 'Owner Receipt — Internal' },
];

const mayOpen = (kind: SaleDocumentKind, role: KorvelRole | undefined) =>
  kind !== 'owner' || role === 'owner' || role === 'super_admin';

interface SaleDocumentsProps {
  sale: SaleTransaction;
  role: KorvelRole;
  profile?: BusinessProfile;
  onClose: () => void;
}

export function SaleDocuments({ sale, role, profile, onClose }: SaleDocumentsProps) {
  const say = useVisibleText();
  // Of the person who is signed in for certain: costs and margins are nobody else's business.
  const verifiedRole = useVerifiedKorvelSession()?.role;
  const [open, setOpen] = useState<{ title: string; html: string } | null>(null);

  async function openDocument(kind: SaleDocumentKind, title: string) {
    try {
      const whole = await resolveAdvanceOrderDocumentTransaction(sale);
      setOpen({ title, html: buildRoofingDocument(whole, kind, role, profile) });
    } catch (error) {
      await notify('Document unavailable', (error instanceof Error && error.message) || 'Try again.');
    }
  }

  return (
    <PanelFrame
      title="Dastro Documents"
      subtitle="Generate a styled PDF from this completed payment."
      closeName="Close documents"
      onClose={onClose}
    >
      <View style={atoms.wrap}>
        {DOCUMENTS.filter(({ kind }) => mayOpen(kind, verifiedRole)).map(({ kind, label }) => (
          <Tappable
            key={kind}
            aria-label={`${say(label)}, ${say('preview and edit')}`}
            onPress={() => openDocument(kind, label)}
            style={styles.card}
          >
            <HardwareDetailIcon kind={kind} />
            <View style={atoms.fill}>
              <AppText numberOfLines={1} style={atoms.semibold}>
                {label}
              </AppText>
              <AppText muted variant="caption">
                Preview & Edit
              </AppText>
            </View>
            <HardwareDetailIcon kind="chevronRight" size={16} />
          </Tappable>
        ))}
      </View>
      {open ? <HtmlDocumentPreviewModal visible editable {...open} onClose={() => setOpen(null)} /> : null}
    </PanelFrame>
  );
}

const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    flexBasis: 220,
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
});
