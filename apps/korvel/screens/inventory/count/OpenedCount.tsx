import ArrowLeft from 'lucide-react-native/icons/arrow-left';
import ClipboardCheck from 'lucide-react-native/icons/clipboard-check';
import { use, useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import type { ListAct } from '@/apps/korvel/components/lists/ListActs';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { type StockCount, stockCountItems } from '@/apps/korvel/offline/inventory/stockCountRecords';
import { useTypedFields } from '@/apps/korvel/screens/inventory/useTypedFields';
import { type ListedCount, stockCountService } from '@/apps/korvel/services/inventory/stockCountService';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { confirm, notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ScreenShownContext } from '@/ui/context/screenShown';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { CountingList } from './CountingList';
import { countOutcomes, countStatusMeta } from './countWords';
import { DifferenceList } from './DifferenceList';
import { ReviewBox } from './ReviewBox';

const views = [
  { key: 'count', label: 'Count' },
  { key: 'differences', label: 'Differences' },
] as const;

async function progressOf(count: StockCount) {
  const [counted, all] = await Promise.all([
    stockCountItems.count(count, { where: 'count_id = ?', params: [count.id] }),
    inventoryRepository.count({ businessId: count.businessId, branchId: count.branchId }),
  ]);
  return { counted, all };
}

/** One count: the shelves while it is taken, and what differs once it is handed in. */
export function OpenedCount({ count, onLeave }: { count: ListedCount; onLeave: () => void }) {
  const [view, setView] = useState<(typeof views)[number]['key']>('count');
  const role = useVerifiedKorvelSession()?.role;
  const { action, act } = useAction<'submit'>();
  const fields = useTypedFields();
  // Nobody hands a count in to themselves.
  const mayReview = isOwnerHere(role);
  const isDraft = count.status === 'draft';
  const submitLabel = mayReview ? 'Apply the count' : 'Submit for Review';
  const { value: progress } = useLoaded({
    of: count.id,
    domains: ['stock_counts', 'products'],
    load: () => progressOf(count),
  });

  const submit = (isAgreed = false) =>
    act('submit', async () => {
      if (!(await fields.keepAll())) return;
      // Read anew: the last number was typed a moment ago.
      const { counted, all } = await progressOf(count);
      const left = all - counted;
      const agreed =
        isAgreed ||
        left <= 0 ||
        // Where nothing was counted there is nothing to agree to: they are told so.
        counted === 0 ||
        (await confirm({
          title: mayReview ? 'Apply this count?' : 'Submit this count?',
          message: fillText('Not counted: {count}. Their stock stays as it is.', { count: left }),
          confirmLabel: mayReview ? 'Apply' : 'Submit',
        }));
      if (!agreed) return;
      try {
        await stockCountService.submitForReview(count, count.id);
        if (mayReview) await stockCountService.approve(count, count.id);
      } catch (error) {
        await notify('Counts needed', sanitizeError(error));
      }
    });

  // Somebody who goes back to the till by the bar below thinks that it is done.
  const tellWhoLeaves = useEffectEvent(async () => {
    if (!isDraft || action !== null) return;
    await fields.keepAll();
    // Who has logged out meanwhile is asked nothing.
    const last = await progressOf(count).catch(() => undefined);
    if (!last?.counted) return;
    const appliesNow = await confirm({
      title: 'This count is not applied yet',
      message: 'Your numbers are kept. The stock changes once the count is applied.',
      confirmLabel: submitLabel,
      cancelLabel: 'Later',
    });
    if (appliesNow) await submit(true);
  });
  const isShown = use(ScreenShownContext);
  useEffect(() => (isShown ? () => void tellWhoLeaves() : undefined), [isShown]);

  function show(next: typeof view) {
    fields.leave();
    setView(next);
  }

  const outcome = count.lateItems
    ? fillText('Counted on another device, and not applied yet: {count}', { count: count.lateItems })
    : countOutcomes[count.status];

  const head = (
    <>
      <KitSectionCard>
        <View style={atoms.lineMd}>
          <Tappable aria-label="All stock counts" hitSlop={8} onPress={onLeave} style={styles.back}>
            <ArrowLeft size={20} color={colors.brand} />
          </Tappable>
          <View style={atoms.fill}>
            <AppText translate={false} style={styles.number}>
              {count.countNumber}
            </AppText>
            {progress ? (
              <AppText muted variant="caption" aria-live="polite">
                {isDraft
                  ? fillText('Counted: {counted} of {all}', progress)
                  : fillText('Counted: {counted}', progress)}
              </AppText>
            ) : null}
          </View>
          {isDraft ? null : <KitStatusChip {...countStatusMeta[count.status]} />}
        </View>
        {outcome ? (
          <AppText muted variant="caption" aria-live="polite">
            {outcome}
          </AppText>
        ) : null}
        {count.countAgain ? (
          <AppText variant="caption" aria-live="polite" style={{ color: colors.warning }}>
            {fillText('Not applied, because their unit is another by now. Count them again: {names}', {
              names: count.countAgain.join(', '),
            })}
          </AppText>
        ) : null}
        {count.reviewReason ? (
          <AppText translate={false} muted>
            {count.reviewReason}
          </AppText>
        ) : null}
      </KitSectionCard>
      {isDraft ? <SegmentedChoice name="Show" choices={views} chosen={view} onChoose={show} /> : null}
    </>
  );

  const acts: readonly ListAct[] | undefined = isDraft
    ? [
        {
          label: submitLabel,
          icon: ClipboardCheck,
          onPress: () => void submit(),
          guidedTarget: 'stock-count:submit',
        },
      ]
    : undefined;
  if (isDraft && view === 'count')
    return <CountingList count={count} fields={fields} header={head} acts={acts} />;
  const isWaiting = count.status === 'submitted_for_review' || count.status === 'needs_review';
  return (
    <DifferenceList
      count={count}
      fields={fields}
      acts={acts}
      header={
        <>
          {head}
          {isWaiting && mayReview ? <ReviewBox count={count} /> : null}
          {isWaiting && role && !mayReview ? (
            <AppText muted>The owner looks through this count before stock is changed.</AppText>
          ) : null}
        </>
      }
    />
  );
}

const styles = StyleSheet.create({
  back: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center' },
  number: { fontSize: 15, lineHeight: 20, fontWeight: fontWeight.bold },
});
