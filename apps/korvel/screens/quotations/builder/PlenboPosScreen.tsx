import { useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { inWholeQuantities } from '@/apps/korvel/services/quotations/draftEdits';
import { paperIdentity } from '@/apps/korvel/services/quotations/paperIdentity';
import {
  isBeingWritten,
  plenboQuotationRepository,
} from '@/apps/korvel/services/quotations/plenboQuotationRepository';
import { quotationsAtHand } from '@/apps/korvel/services/quotations/quotationsAtHand';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { KitButton } from '@/ui/kit/KitButton';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { radii, spacing } from '@/ui/tokens';
import { QuotationBuilder, type QuotationBuilderProps } from './QuotationBuilder';

type Asked = { quotationId?: string; customerId?: string };

/**
 * Reads what is on the screen first: a quotation of the books, one that was left unfinished on this device,
 * or a blank one.
 */
async function open(branch: BranchScope, { quotationId, customerId }: Asked, isBlank: boolean) {
  const [identity, kept] = await Promise.all([paperIdentity(), quotationsAtHand.load(branch.branchId)]);
  const unfinished = kept.find(({ draft }) =>
    quotationId ? draft.id === quotationId : !isBlank && (!customerId || draft.customerId === customerId),
  );
  const id = quotationId ?? unfinished?.draft.id;
  const stored = id ? await plenboQuotationRepository.getDraft(branch, id) : undefined;
  // The quotation may have been put on paper elsewhere since then.
  const isContinued = !stored || isBeingWritten(stored);
  if (unfinished && (isContinued || quotationId)) {
    return { identity, start: { ...unfinished, isChanged: true }, isContinued };
  }
  if (stored && quotationId) {
    const draft = isBeingWritten(stored) ? inWholeQuantities(stored) : stored;
    return { identity, start: { draft, before: stored, isChanged: draft !== stored }, isContinued: false };
  }
  const about = { customerId, preparedBy: identity.preparedBy };
  const draft = await plenboQuotationRepository.beginDraft(branch, about);
  return { identity, start: { draft, isChanged: false }, isContinued: false };
}

/** A quotation from the first word to its paper, and on to what the customer says to it. */
export function PlenboPosScreen({ onSell }: Pick<QuotationBuilderProps, 'onSell'>) {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const { quotationId, customerId } = useLocalSearchParams<Asked>();
  /** How often somebody has begun a blank one since the page was opened. */
  const [blanks, setBlanks] = useState(0);
  const isBlank = blanks > 0;
  const asked = isBlank ? {} : { quotationId, customerId };
  const opened = useLoaded({
    of: { ...branch, ...asked, blanks },
    load: () => open(branch, asked, isBlank),
  });
  if (opened.state === 'loading') return <LoadingSpinner />;
  if (!opened.value) {
    return (
      <View style={styles.stage}>
        <View style={styles.card}>
          <AppText role="heading" variant="title" style={atoms.danger}>
            Quotation tools need attention
          </AppText>
          <AppText>
            {classifyUserFacingError(opened.error).message || 'The selected branch could not be loaded.'}
          </AppText>
          <KitButton label="Try quotation again" onPress={opened.again} />
          {onSell ? <KitButton tone="secondary" label="Return to Retail Sale" onPress={onSell} /> : null}
        </View>
      </View>
    );
  }
  return (
    <QuotationBuilder
      key={opened.question}
      {...opened.value}
      onSell={onSell}
      onNew={() => setBlanks(blanks + 1)}
    />
  );
}

const styles = StyleSheet.create({
  stage: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: spacing.lg },
  card: {
    width: '100%',
    maxWidth: 460,
    gap: spacing.md,
    padding: spacing.xl,
    borderRadius: radii.xl,
    ...cardSurface,
  },
});
