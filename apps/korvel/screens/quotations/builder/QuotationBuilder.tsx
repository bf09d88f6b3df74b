import ShoppingCart from 'lucide-react-native/icons/shopping-cart';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { QuotationLifecycleModal } from '@/apps/korvel/screens/quotations/lifecycle/QuotationLifecycleModal';
import { QuotationPreviewModal } from '@/apps/korvel/screens/quotations/preview/QuotationPreviewModal';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { BUILDER_STEPS, generalGroup, openStep } from '@/apps/korvel/services/quotations/draftEdits';
import { paperCustomerOf } from '@/apps/korvel/services/quotations/issueQuotation';
import type { PaperIdentity } from '@/apps/korvel/services/quotations/papers/branchTemplates';
import {
  isBeingWritten,
  plenboQuotationRepository,
} from '@/apps/korvel/services/quotations/plenboQuotationRepository';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { X } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { DuvozozQuotationWorkspace } from './DuvozozQuotationWorkspace';
import { QuotationOnPaper } from './QuotationOnPaper';
import { useQuotationDraft } from './useQuotationDraft';

export interface QuotationBuilderProps {
  identity: PaperIdentity;
  start: Parameters<typeof useQuotationDraft>[0];
  /** The quotation was left unfinished before. */
  isContinued: boolean;
  /** Absent for who sells nothing. */
  onSell?: () => void;
  onNew: () => void;
}

type Over = 'preview' | 'branding' | 'lifecycle';

/** One quotation at a time, in five steps that each ask for what the next one needs. */
export function QuotationBuilder({ identity, start, isContinued, onSell, onNew }: QuotationBuilderProps) {
  const writing = useQuotationDraft(start);
  const { draft, isChanged } = writing;
  const isBegun = isContinued || start.draft.status === 'revision_draft';
  const [step, setStep] = useState(() => (isBegun && start.draft.groups.length > 0 ? 2 : 0));
  const [notice, setNotice] = useState(
    isContinued ? 'You have not finished this quotation. It goes on here.' : undefined,
  );
  const [over, setOver] = useState<Over>();
  const { action, act } = useAction<'save'>((error) => setNotice(classifyUserFacingError(error).message));
  const { value: customer } = useLoaded({
    of: draft.customerId,
    domains: ['customers'],
    load: async () => {
      const found = await customerService.getCustomer(draft.customerId ?? '');
      // Who is on a quotation stays on it. For a new one nobody is offered who was archived.
      return found?.status === 'archived' && !writing.before ? undefined : (found ?? undefined);
    },
  });
  const { value: stored = draft } = useLoaded({
    of: [draft.id, draft.status, draft.currentRevision],
    domains: ['operations'],
    load: () => plenboQuotationRepository.getDraft(identity, draft.id),
  });
  // While this page is open, another device may put on paper what is written here, and its customer may answer an earlier paper:
  // what they took is what holds.
  const isWriting = isBeingWritten(draft) && isBeingWritten(stored);
  const onPaper = isBeingWritten(stored) ? draft : stored;
  const { totals, groups } = draft;

  /** `hasCustomer`: one who was chosen this moment is not read yet. */
  function go(asked: number, hasCustomer = customer !== undefined) {
    const next = openStep(writing.latest(), hasCustomer, asked);
    setStep(next.step);
    setNotice(next.notice);
  }
  const preview = (way: 'preview' | 'branding') => {
    if (customer) setOver(way);
    else {
      setNotice(
        way === 'preview'
          ? 'Select a saved customer before previewing the quotation.'
          : 'Select a saved customer before editing quotation branding.',
      );
    }
  };
  const save = () => act('save', async () => setNotice(await writing.save()));
  /** Nobody has to name a job: the way on is then to do without one. */
  const lacksJob = BUILDER_STEPS[step] === 'Job' && groups.length === 0;
  const goOn = () => {
    if (isLast) return preview('preview');
    if (lacksJob) writing.change((written) => ({ ...written, groups: [generalGroup()] }));
    go(step + 1);
  };
  const isLast = step === BUILDER_STEPS.length - 1;

  return (
    <View style={styles.page}>
      <View style={styles.head}>
        <View style={atoms.line}>
          <View style={atoms.fill}>
            <AppText role="heading" variant="title" numberOfLines={1}>
              {draft.status === 'revision_draft'
                ? 'Revision'
                : draft.quotationNumber
                  ? 'Quotation'
                  : 'New Quotation'}
            </AppText>
            <AppText translate={false} muted numberOfLines={1}>
              {[draft.quotationNumber, customer?.customerName ?? draft.customerName]
                .filter(Boolean)
                .join(' · ')}
            </AppText>
          </View>
          {isWriting ? (
            <KitButton
              compact
              tone="quiet"
              label="Save"
              busy={action === 'save'}
              disabled={!isChanged}
              onPress={save}
            />
          ) : null}
          {onSell ? (
            <KitIconButton
              aria-label="Retail Sale"
              icon={<ShoppingCart size={20} color={colors.brandDark} />}
              onPress={onSell}
            />
          ) : null}
        </View>
        {isWriting ? (
          <View style={styles.steps}>
            {BUILDER_STEPS.map((name, index) => (
              <Tappable
                key={name}
                aria-current={index === step ? 'step' : undefined}
                onPress={() => go(index)}
                style={styles.step}
              >
                <View style={[styles.bar, index <= step && styles.reached]} />
                <AppText
                  numberOfLines={1}
                  adjustsFontSizeToFit
                  style={[styles.stepName, index === step && styles.current]}
                >
                  {name}
                </AppText>
              </Tappable>
            ))}
          </View>
        ) : null}
      </View>
      {notice ? (
        <View role="status" style={styles.notice}>
          <AppText style={atoms.fill}>{notice}</AppText>
          {isContinued && isChanged ? (
            <KitButton compact tone="quiet" label="New quotation" onPress={onNew} />
          ) : null}
          <Tappable aria-label="Close message" onPress={() => setNotice(undefined)} hitSlop={10}>
            <X size={18} color={colors.textMuted} />
          </Tappable>
        </View>
      ) : null}
      {isWriting ? (
        <>
          <DuvozozQuotationWorkspace
            writing={writing}
            customer={customer}
            activeStep={step}
            onOpenStep={go}
            onOpenBranding={() => preview('branding')}
            onClear={onNew}
          />
          <View style={styles.foot}>
            {groups.length === 0 ? null : (
              <View style={atoms.line}>
                <View style={atoms.fill}>
                  <AppText muted style={atoms.semibold}>
                    {groups.length === 1
                      ? 'Total, 1 job'
                      : fillText('Total, {count} jobs', { count: groups.length })}
                  </AppText>
                  {totals.discountTotal > 0 ? (
                    <AppText muted variant="caption">
                      {fillText('discounts − {amount}', { amount: formatPeso(totals.discountTotal) })}
                    </AppText>
                  ) : null}
                </View>
                <AppText
                  translate={false}
                  aria-live="polite"
                  numberOfLines={1}
                  adjustsFontSizeToFit
                  style={styles.total}
                >
                  {formatPeso(totals.grandTotal)}
                </AppText>
              </View>
            )}
            <View style={atoms.row}>
              {step > 0 ? <KitButton tone="secondary" label="Back" onPress={() => go(step - 1)} /> : null}
              <KitButton
                tone={lacksJob ? 'secondary' : 'primary'}
                label={isLast ? 'Preview quotation' : lacksJob ? 'Only items and services' : 'Continue'}
                // It would only answer that somebody has to be chosen.
                disabled={step === 0 && !draft.customerId}
                onPress={goOn}
                style={atoms.grow}
              />
            </View>
          </View>
        </>
      ) : (
        <QuotationOnPaper
          draft={onPaper}
          isLeftOut={isBeingWritten(draft) && isChanged}
          onFollowUp={() => setOver('lifecycle')}
          onPreview={() => preview('preview')}
          onNew={onNew}
        />
      )}
      {customer && (over === 'preview' || over === 'branding') ? (
        <QuotationPreviewModal
          identity={identity}
          draft={onPaper}
          before={writing.before}
          customer={paperCustomerOf(customer)}
          openTemplateSettingsOnLoad={over === 'branding'}
          onDraftSaved={writing.take}
          onManageLifecycle={() => setOver('lifecycle')}
          onClose={() => setOver(undefined)}
        />
      ) : null}
      {over === 'lifecycle' ? (
        <QuotationLifecycleModal
          branch={identity}
          quotationId={draft.id}
          onDraftChange={writing.take}
          onStartRevision={(revision) => {
            writing.revise(revision);
            setOver(undefined);
            setStep(2);
          }}
          onClose={() => setOver(undefined)}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, minHeight: 0 },
  head: {
    gap: spacing.sm,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.sm,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    backgroundColor: colors.surface,
  },
  steps: { flexDirection: 'row', gap: 6 },
  step: { flex: 1, minWidth: 0, gap: 5, paddingVertical: 8 },
  bar: { height: 5, borderRadius: radii.pill, backgroundColor: colors.borderStrong },
  reached: { backgroundColor: colors.brand },
  stepName: { color: colors.textMuted, fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
  current: { color: colors.brandDark },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.sm,
    backgroundColor: colors.warningSoft,
  },
  foot: {
    gap: spacing.sm,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.md,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
  total: {
    flexShrink: 1,
    fontSize: 26,
    lineHeight: 34,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
});
