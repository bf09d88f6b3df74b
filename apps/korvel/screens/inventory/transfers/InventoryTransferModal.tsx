import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { TransferKind } from '@/apps/korvel/offline/inventory/transfers/types';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { sendsFor } from '@/apps/korvel/services/inventory/transfers/actsFor';
import { createTransfer } from '@/apps/korvel/services/inventory/transfers/createTransfer';
import { openBranchStock } from '@/apps/korvel/services/inventory/transfers/openBranchStock';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { GoodsPicker } from './GoodsPicker';
import { InventoryTransitAnimation } from './InventoryTransitAnimation';
import { RenameBranch } from './RenameBranch';
import { TransferDraftLine } from './TransferDraftLine';
import { TransferReview } from './TransferReview';
import { draftOf, type LineDraft, maximumOf, numberOf } from './transferDrafts';

/** A thousand goods may be ticked in the list: a phone takes seconds to draw a form for each. */
const LINES_AT_ONCE = 30;

/** Chosen in place of a branch: somewhere without a workspace. */
const OUTSIDE = 'outside';

interface Values {
  kind: TransferKind;
  branch: string;
  placeName: string;
  lines: readonly LineDraft[];
  notes: string;
}

function isWrong(line: LineDraft, kind: TransferKind): boolean {
  const quantity = numberOf(line.quantity);
  return !(quantity > 0) || (kind !== 'order_request' && quantity > maximumOf(line));
}

function check({ branch, placeName, lines, kind }: Values): FormErrors<Values> {
  if (!branch) return { branch: 'Choose a branch.' };
  if (branch === OUTSIDE && !placeName.trim()) return { placeName: 'Enter the external branch name.' };
  if (lines.length === 0) return { lines: 'Select at least one item and enter a quantity.' };
  const wrong = lines.find((line) => isWrong(line, kind));
  if (!wrong) return {};
  const { name, unit } = wrong.item;
  return {
    lines:
      kind === 'order_request'
        ? fillText('Enter a quantity for {name}.', { name })
        : fillText('Enter an available quantity for {name} (maximum {limit} {unit}).', {
            name,
            limit: maximumOf(wrong),
            unit,
          }),
  };
}

export interface InventoryTransferModalProps {
  /** The branch that sends, or asks. */
  scope: BranchScope;
  mode: 'transfer' | 'request';
  /** The items that were chosen in the list of the stock. */
  selectedItems?: readonly InventoryRow[];
  onClose: () => void;
  /** Told when it is stored, before the form closes. */
  onTransferred?: () => void;
}

/** Sends goods to another branch, fetches them back, or asks for them. */
export function InventoryTransferModal(props: InventoryTransferModalProps) {
  const { scope, mode, onClose } = props;
  const session = useVerifiedKorvelSession();
  const { businessId } = scope;
  const branches = useLoaded({ of: businessId, load: () => branchService.listTransferBranches(businessId) });
  // The branches that the cloud tells behind the first answer: a new one, or another name.
  const [refreshed, setRefreshed] = useState<BranchRecord[]>();
  useEffect(() => branchService.subscribeTransferBranches(businessId, setRefreshed), [businessId]);
  const others = (refreshed ?? branches.value ?? []).filter(
    ({ id, status }) => id !== scope.branchId && status === 'active',
  );
  const title = mode === 'request' ? 'Request products' : 'Send stock';
  if (session && branches.state !== 'loading' && (mode === 'transfer' || others.length > 0)) {
    return (
      <OpenedForm {...props} title={title} session={session} branches={others} onRenamed={branches.again} />
    );
  }
  return (
    <KeyboardSafeFormModal visible title={title} preferredHeight="content" onClose={onClose}>
      {branches.state === 'loading' ? (
        <LoadingSpinner />
      ) : (
        <KitEmptyState
          title="There is no other branch yet."
          subtitle={branches.state === 'failed' ? 'Branches could not be loaded.' : undefined}
        />
      )}
    </KeyboardSafeFormModal>
  );
}

type OpenedFormProps = InventoryTransferModalProps & {
  title: string;
  session: NonNullable<ReturnType<typeof useVerifiedKorvelSession>>;
  branches: readonly BranchRecord[];
  onRenamed: () => void;
};

function OpenedForm(props: OpenedFormProps) {
  const { scope, mode, selectedItems = [], title, session, branches, onClose, onTransferred } = props;
  const [isReviewing, setIsReviewing] = useState(false);
  const [route, setRoute] = useState<string>();
  const [shownLines, setShownLines] = useState(LINES_AT_ONCE);
  const form = useForm<Values>({
    start: {
      kind: mode === 'request' ? 'order_request' : 'transfer',
      branch: branches[0]?.id ?? OUTSIDE,
      placeName: '',
      lines: selectedItems.map(draftOf),
      notes: '',
    },
    check,
    save: create,
    failedTitle: 'The inventory transfer could not be saved.',
    onSaved() {
      onTransferred?.();
      if (form.values.kind === 'order_request') onClose();
      else setRoute(`${fromName} → ${toName}`);
    },
  });
  const { kind, branch, placeName, lines, notes } = form.values;
  const other = branches.find(({ id }) => id === branch);
  const isOwnStock = kind === 'transfer';
  const otherName = other?.branchName ?? placeName.trim();
  const own = session.branchName || 'This branch';
  const [fromName, toName] = isOwnStock ? [own, otherName] : [otherName, own];

  const shown = useLoaded({
    of: isOwnStock ? undefined : branch,
    load: async () => (other ? openBranchStock(session, other) : false),
  });
  const source = isOwnStock || !shown.value ? scope : { ...scope, branchId: branch };

  function create(values: Values) {
    const toOther = values.branch === OUTSIDE ? undefined : values.branch;
    return createTransfer({
      kind: values.kind,
      sourceBranchId: values.kind === 'transfer' ? scope.branchId : values.branch,
      targetBranchId: values.kind === 'transfer' ? toOther : scope.branchId,
      targetBranchName: values.kind === 'transfer' ? values.placeName : undefined,
      lines: values.lines.map(({ item, quantity, price, batchId, expiry }) => ({
        item,
        quantity: numberOf(quantity),
        // An emptied price changes nothing.
        sellingPrice: price.trim() ? numberOf(price) : undefined,
        batchId: batchId || undefined,
        expiryDate: expiry || undefined,
      })),
      notes: values.notes,
    });
  }

  /** The goods of another branch are others. */
  function changeSource(next: Partial<Values>) {
    form.change({ ...next, lines: [] });
  }

  const changeLine = (id: string, next: Partial<LineDraft>) =>
    form.change({ lines: lines.map((line) => (line.item.id === id ? { ...line, ...next } : line)) });
  // A line that has to be mended stands among those that are shown.
  const hidden = form.errors.lines ? lines.slice(shownLines).filter((line) => isWrong(line, kind)) : [];
  const drawn = [...hidden.slice(0, 1), ...lines.slice(0, shownLines)];
  const remove = (id: string) => form.change({ lines: lines.filter(({ item }) => item.id !== id) });
  const add = (item: InventoryRow) => {
    if (!lines.some((line) => line.item.id === item.id)) {
      // Where not all lines are shown, the newest is.
      const all = lines.length < shownLines ? [...lines, draftOf(item)] : [draftOf(item), ...lines];
      form.change({ lines: all });
    }
  };

  if (route) return <InventoryTransitAnimation mode="send" route={route} onFinished={onClose} />;
  return (
    <KeyboardSafeFormModal
      visible
      title={kind === 'recall' ? 'Fetch stock back' : title}
      subtitle={otherName ? `${fromName} → ${toName}` : undefined}
      onClose={() => form.leave(onClose)}
      preferredHeight={820}
      footer={
        isReviewing ? (
          <View style={atoms.row}>
            <KitButton tone="secondary" label="Back" onPress={() => setIsReviewing(false)} />
            <KitButton
              label={mode === 'request' ? 'Send request' : 'Send now'}
              busy={form.isSaving}
              onPress={form.submit}
              style={atoms.grow}
            />
          </View>
        ) : (
          <KitButton
            label={lines.length > 0 ? fillText('Review ({count})', { count: lines.length }) : 'Review'}
            onPress={() => form.areRight() && setIsReviewing(true)}
          />
        )
      }
    >
      {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      {isReviewing ? (
        <TransferReview fromName={fromName} toName={toName} lines={lines} notes={notes} />
      ) : (
        <View style={atoms.gapMd}>
          {/* Somebody who works in one branch alone cannot empty another's shelf. */}
          {mode === 'transfer' && branches.some(({ id }) => sendsFor(session, id)) ? (
            <SegmentedChoice
              name="Direction"
              choices={[
                { key: 'transfer', label: 'Send' },
                { key: 'recall', label: 'Fetch back' },
              ]}
              chosen={kind === 'recall' ? 'recall' : 'transfer'}
              onChoose={(next) =>
                next !== kind &&
                changeSource({ kind: next, ...(branch === OUTSIDE && { branch: branches[0]?.id ?? '' }) })
              }
            />
          ) : null}
          <AdaptiveOptionSelector
            accessibilityLabel={isOwnStock ? 'To branch' : 'From branch'}
            options={[
              ...branches.map(({ id, branchName }) => ({ key: id, label: branchName, isName: true })),
              ...(isOwnStock ? [{ key: OUTSIDE, label: 'Somewhere else' }] : []),
            ]}
            selectedKey={branch}
            onSelect={(next) => (isOwnStock ? form.change({ branch: next }) : changeSource({ branch: next }))}
            minWidth={0}
            error={form.errors.branch}
          />
          {other && isOwnerHere(session.role) ? (
            <RenameBranch
              key={other.id}
              businessId={scope.businessId}
              branch={other}
              onRenamed={props.onRenamed}
            />
          ) : null}
          {branch === OUTSIDE ? (
            <TextField
              label="Where the goods go"
              placeholder="Name of the place"
              {...form.text('placeName')}
            />
          ) : null}
          {drawn.map((line) => (
            <TransferDraftLine
              key={line.item.id}
              line={line}
              isRequest={kind === 'order_request'}
              onChange={(next) => changeLine(line.item.id, next)}
              onRemove={() => remove(line.item.id)}
            />
          ))}
          {lines.length > shownLines ? (
            <KitButton
              compact
              tone="quiet"
              label={fillText('and {count} more', { count: lines.length - shownLines })}
              onPress={() => setShownLines(shownLines + LINES_AT_ONCE)}
            />
          ) : null}
          {form.errors.lines ? (
            <AppText role="alert" style={atoms.danger}>
              {form.errors.lines}
            </AppText>
          ) : null}
          {!isOwnStock && shown.state === 'loading' ? (
            <LoadingSpinner />
          ) : (
            <GoodsPicker
              key={`goods:${source.branchId}`}
              scope={source}
              isOwn={source.branchId === scope.branchId}
              isRequest={kind === 'order_request'}
              chosen={lines.map(({ item }) => item.id)}
              onChoose={add}
            />
          )}
          <TextField label="Notes" placeholder="Optional" multiline {...form.longText('notes')} />
        </View>
      )}
    </KeyboardSafeFormModal>
  );
}
