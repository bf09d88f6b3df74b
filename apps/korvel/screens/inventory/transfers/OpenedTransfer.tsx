import MessageSquareShare from 'lucide-react-native/icons/message-square-share';
import Printer from 'lucide-react-native/icons/printer';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { leaveForms, useUnsavedChanges } from '@/apps/korvel/components/forms/unsavedChanges';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { shortTransferNumber } from '@/apps/korvel/offline/inventory/transfers/shortTransferNumber';
import {
  isPending,
  isReceived,
  receivedQuantity,
  statusOf,
} from '@/apps/korvel/offline/inventory/transfers/transferStatus';
import type { InventoryTransfer } from '@/apps/korvel/offline/inventory/transfers/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { actsFor, actsForReceiver } from '@/apps/korvel/services/inventory/transfers/actsFor';
import {
  confirmReceiverCorrection,
  correctReceivedQuantities,
  markExternalDelivered,
  receiveTransfer,
  unitsToEnter,
} from '@/apps/korvel/services/inventory/transfers/receivingSteps';
import {
  addItemsToRequest,
  cancelInTransit,
  dispatchRequest,
  editInTransit,
  markProcessingOrder,
  stockOfRequest,
} from '@/apps/korvel/services/inventory/transfers/sendingSteps';
import { transferMessage } from '@/apps/korvel/services/inventory/transfers/transferMessage';
import { commentTransfer } from '@/apps/korvel/services/inventory/transfers/transferNotes';
import {
  transferStatusMeta,
  transferTime,
  transferType,
} from '@/apps/korvel/services/inventory/transfers/transferWords';
import {
  classifyUserFacingError,
  UserActionError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { confirm } from '@/platform/device/dialogs';
import { sendText } from '@/platform/paper/sendText';
import { fillText } from '@/platform/values/filledText';
import { plainPrice } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { GoodsPicker } from './GoodsPicker';
import { ResolveTransfer } from './ResolveTransfer';
import { TransferLine } from './TransferLine';
import { TransferPeople } from './TransferPeople';
import { TransferSlipPreview } from './TransferSlipPreview';
import { TransferTalk } from './TransferTalk';
import { numberOf } from './transferDrafts';
import type { TransitMode } from './transitDrawings';

export interface OpenedTransferProps {
  transfer: InventoryTransfer;
  scope: BranchScope;
  session: KorvelSession;
  /** The comment as it is typed. */
  comment: string;
  onComment: (comment: string) => void;
  onClose: () => void;
  /** Goods have left, or arrived: with what became of them, in a sentence. */
  onMoved: (mode: TransitMode, news: string) => void;
}

type Step =
  'dispatch' | 'processing' | 'add' | 'receive' | 'delivered' | 'edit' | 'correct' | 'confirm' | 'cancel';

const failures: Readonly<Record<Step, string>> = {
  dispatch: 'Request could not be dispatched.',
  processing: 'The request could not be marked for processing.',
  add: 'The item could not be added to this request.',
  receive: 'Receipt could not be confirmed.',
  delivered: 'Delivery could not be confirmed.',
  edit: 'The in-transit transfer could not be edited.',
  correct: 'The received quantities could not be corrected.',
  confirm: 'The correction could not be confirmed.',
  cancel: 'The in-transit transfer could not be cancelled.',
};

type Mode = 'look' | 'edit' | 'correct';
type Typed = Readonly<
  Record<'quantities' | 'prices' | 'expiries' | 'units', Readonly<Record<string, string>>>
>;
const nothingTyped: Typed = { quantities: {}, prices: {}, expiries: {}, units: {} };
const noDelivery = { receivedByName: '', proofNote: '' };

export function OpenedTransfer({
  transfer,
  scope,
  session,
  comment,
  onComment,
  onClose,
  onMoved,
}: OpenedTransferProps) {
  const { id, items } = transfer;
  const say = useVisibleText();
  const status = statusOf(transfer);
  const [pending, received, inTransit] = [isPending(status), isReceived(status), status === 'transfer_sent'];
  const mayMove = useCan('inventory.manage');
  const sends = mayMove && actsFor(session, transfer.sourceBranchId);
  const receives = mayMove && actsForReceiver(session, transfer);
  const isExternal = !transfer.targetBranchId;
  const isStep = (pending && sends) || (inTransit && receives);
  const actingBranch = pending || isExternal ? transfer.sourceBranchId : transfer.targetBranchId;
  // An owner may do it for the other branch, but not by mistake.
  const [isForOther, setIsForOther] = useState(false);
  const isNext = isStep && (isForOther || actingBranch === scope.branchId);
  const checks = isNext && !isExternal;

  const [mode, setMode] = useState<Mode>('look');
  const [isAdding, setIsAdding] = useState(false);
  const [ticked, setTicked] = useState<ReadonlySet<string>>(
    () => new Set(inTransit ? items.map((line) => line.id) : []),
  );
  // The state holds by line nothing but what was typed: the other branch may change the rest while this is
  // open. A change that is given up is no count of what arrived.
  const [typedIn, setTypedIn] = useState<Partial<Record<Mode, Typed>>>({});
  const typed = typedIn[mode] ?? nothingTyped;
  const [delivery, setDelivery] = useState(noDelivery);
  useUnsavedChanges(!sameRecord([typedIn, delivery], [{}, noDelivery]) || comment.trim() !== '');
  const [showsSlip, setShowsSlip] = useState(false);
  const [failure, setFailure] = useState<UserFacingError | null>(null);
  const { action, act } = useAction<Step>();
  const stock = useLoaded({
    of: pending && isNext ? id : undefined,
    // Either branch may add some.
    by: items.map((line) => line.id),
    domains: ['inventory'],
    load: () => stockOfRequest(transfer),
  });
  const unlikeUnits = useLoaded({
    of: inTransit && checks ? id : undefined,
    domains: ['products'],
    load: () => unitsToEnter(transfer),
  });
  const unread = stock.error ?? unlikeUnits.error;

  const run = (step: Step, work: () => Promise<unknown>) => () =>
    act(step, async () => {
      setFailure(null);
      try {
        await work();
      } catch (error) {
        setFailure(classifyUserFacingError(error, failures[step]));
      }
    });
  /** An emptied field is none of it. */
  const numbersOf = (texts: Readonly<Record<string, string>>) =>
    Object.fromEntries(Object.entries(texts).map(([line, text]) => [line, numberOf(text || '0')]));
  const counted = () => numbersOf(typed.quantities);
  const quantityOf = (line: InventoryTransfer['items'][number]) => {
    const asked = stock.value?.[line.id];
    const toSend = asked ? asked.requested : line.requestedQuantity;
    const own = pending ? toSend : (receivedQuantity(transfer, line) ?? line.sentQuantity);
    return typed.quantities[line.id] ?? (own === undefined ? '' : String(own));
  };
  const type =
    (field: keyof Typed, { id: line }: InventoryTransfer['items'][number]) =>
    (text: string) =>
      setTypedIn({ ...typedIn, [mode]: { ...typed, [field]: { ...typed[field], [line]: text } } });
  function unitToEnter(line: InventoryTransfer['items'][number]) {
    const unlike = mode === 'look' ? unlikeUnits.value?.[line.id] : undefined;
    return unlike && { ...unlike, count: typed.units[line.id] ?? '', onCount: type('units', line) };
  }
  function requireTicks(message: string) {
    if (items.some((line) => !ticked.has(line.id))) throw new UserActionError(message);
  }
  const toggle = (line: string) =>
    setTicked((before) => {
      const next = new Set(before);
      if (!next.delete(line)) next.add(line);
      return next;
    });

  async function postComment() {
    if (!comment.trim()) return;
    const authorName = session.firstName || session.email || 'Korvel user';
    await commentTransfer(id, { message: comment, authorName });
    onComment('');
  }

  // Both close the dialog: what was written in it goes along.
  const dispatch = run('dispatch', async () => {
    requireTicks('Check every requested item before dispatching it.');
    await postComment();
    await dispatchRequest(id, counted());
    onMoved('send', 'Inventory boxed and sent to the receiving branch.');
  });
  const receive = run('receive', async () => {
    requireTicks('Check every delivered item before confirming receipt.');
    await postComment();
    const units = Object.entries(numbersOf(typed.units)).map(([line, count]) => [
      line,
      unlikeUnits.value?.[line]?.isLarger && count > 0 ? 1 / count : count,
    ]);
    const received = await receiveTransfer(id, counted(), Object.fromEntries(units));
    onMoved(
      'receive',
      statusOf(received) === 'received_match'
        ? 'Delivery matched. Every accepted item is now on the receiving shelf.'
        : 'Delivery received with a mismatch. The sender can now resolve it.',
    );
  });
  function endEditing() {
    const { [mode]: _, ...others } = typedIn;
    setTypedIn(others);
    setMode('look');
  }
  const markDelivered = run('delivered', () => markExternalDelivered(id, delivery));
  const markProcessing = run('processing', async () => {
    await markProcessingOrder(id, comment);
    onComment('');
  });
  const confirmCounts = run('confirm', () => confirmReceiverCorrection(id));
  const saveEdit = run('edit', async () => {
    await editInTransit(id, {
      quantities: counted(),
      // An emptied price changes nothing.
      prices: Object.fromEntries(
        Object.entries(typed.prices).flatMap(([line, price]) =>
          price.trim() ? [[line, numberOf(price)]] : [],
        ),
      ),
      expiryDates: typed.expiries,
    });
    endEditing();
  });
  const saveCounts = run('correct', async () => {
    await correctReceivedQuantities(id, counted());
    endEditing();
  });
  const cancel = run('cancel', async () => {
    const agreed = await confirm({
      title: 'Cancel this transfer?',
      message:
        'The sent stock will return to the sending branch. This stays in history for audit. Once the receiving branch matches it, cancellation is permanently locked.',
      cancelLabel: 'Keep transfer',
      confirmLabel: 'Cancel & return stock',
      destructive: true,
    });
    if (agreed) await cancelInTransit(id, 'Cancelled by sending branch before receipt was matched');
  });

  const sendAsMessage = () => sendText({ text: transferMessage(transfer, say) });

  function footer() {
    if (mode === 'edit' || mode === 'correct') {
      return (
        <View style={atoms.row}>
          <KitButton tone="secondary" label="Back" onPress={endEditing} />
          <KitButton
            label="Save changes"
            busy={action !== null}
            onPress={mode === 'edit' ? saveEdit : saveCounts}
            style={atoms.grow}
          />
        </View>
      );
    }
    if (isNext && pending) {
      return <KitButton label="Send these goods" busy={action === 'dispatch'} onPress={dispatch} />;
    }
    if (isNext && inTransit) {
      return isExternal ? (
        <KitButton label="Mark as delivered" busy={action === 'delivered'} onPress={markDelivered} />
      ) : (
        <KitButton label="Confirm what arrived" busy={action === 'receive'} onPress={receive} />
      );
    }
    if (status === 'correction' && sends) {
      return <KitButton label="Agree to these counts" busy={action === 'confirm'} onPress={confirmCounts} />;
    }
    return null;
  }

  const { label, color, tint } = transferStatusMeta(transfer);
  const entersQuantity = checks || mode === 'edit' || mode === 'correct';
  return (
    <KeyboardSafeFormModal
      visible
      title="Transfer Details"
      subtitle={shortTransferNumber(transfer)}
      onClose={() => action === null && leaveForms(onClose)}
      preferredHeight={820}
      maxWidth={860}
      footer={footer()}
      headerRight={
        <View style={styles.icons}>
          <Tappable aria-label="Send as a message" hitSlop={2} onPress={sendAsMessage} style={atoms.touch}>
            <MessageSquareShare size={20} color={colors.brand} />
          </Tappable>
          <Tappable
            aria-label="Transfer slip"
            hitSlop={2}
            onPress={() => setShowsSlip(true)}
            style={atoms.touch}
          >
            <Printer size={20} color={colors.brand} />
          </Tappable>
        </View>
      }
    >
      {failure ? <UserFacingErrorCard {...failure} onDismiss={() => setFailure(null)} /> : null}
      {unread ? (
        <UserFacingErrorCard {...classifyUserFacingError(unread, 'The stock could not be read.')} />
      ) : null}
      <View style={atoms.gapXs}>
        <AppText translate={false} style={styles.route}>
          {`${transfer.sourceBranchName} → ${transfer.targetBranchName}`}
        </AppText>
        <View style={atoms.lineWrap}>
          <KitStatusChip label={label} color={color} soft={tint} />
          <AppText muted variant="caption">
            {transferType(transfer, scope.branchId)}
          </AppText>
          <AppText muted variant="caption">
            {transferTime(transfer.createdAt)}
          </AppText>
        </View>
        {transfer.notes ? <AppText translate={false}>{transfer.notes}</AppText> : null}
      </View>

      {items.map((line) => (
        <TransferLine
          key={line.id}
          transfer={transfer}
          line={line}
          onHand={pending && isNext && !stock.error ? (stock.value?.[line.id] ?? 'loading') : undefined}
          isTicked={ticked.has(line.id)}
          onToggle={checks ? () => toggle(line.id) : undefined}
          quantity={quantityOf(line)}
          onQuantity={entersQuantity ? type('quantities', line) : undefined}
          ownUnit={unitToEnter(line)}
          edit={
            mode === 'edit'
              ? {
                  price: typed.prices[line.id] ?? plainPrice(line.sellingPrice),
                  onPrice: type('prices', line),
                  expiry: typed.expiries[line.id] ?? line.expiryDate ?? '',
                  onExpiry: type('expiries', line),
                }
              : undefined
          }
        />
      ))}

      {mode === 'look' ? (
        <View style={atoms.wrap}>
          {isStep && !isNext ? (
            <KitButton
              compact
              tone="secondary"
              label={
                pending
                  ? fillText('Send for {branch}', { branch: transfer.sourceBranchName })
                  : fillText('Receive for {branch}', { branch: transfer.targetBranchName })
              }
              onPress={() => setIsForOther(true)}
            />
          ) : null}
          {pending && isNext ? (
            <>
              {status === 'request_sent' ? (
                <KitButton
                  compact
                  tone="secondary"
                  label="Not yet: wait for stock"
                  onPress={markProcessing}
                />
              ) : null}
              {transfer.kind === 'order_request' ? (
                <KitButton
                  compact
                  tone="secondary"
                  label={isAdding ? 'Back' : 'Add item'}
                  onPress={() => setIsAdding(!isAdding)}
                />
              ) : null}
            </>
          ) : null}
          {inTransit && sends ? (
            <>
              <KitButton compact tone="secondary" label="Change" onPress={() => setMode('edit')} />
              <KitButton
                compact
                tone="quiet"
                accent={colors.danger}
                label="Cancel transfer"
                onPress={cancel}
              />
            </>
          ) : null}
          {received && receives ? (
            <KitButton
              compact
              tone="secondary"
              label="Correct the counts"
              onPress={() => setMode('correct')}
            />
          ) : null}
        </View>
      ) : null}
      {isAdding && pending && isNext ? (
        <GoodsPicker
          scope={{ businessId: scope.businessId, branchId: transfer.sourceBranchId }}
          isOwn
          isRequest={false}
          chosen={items.flatMap(
            ({ sourceProductId, sourceVariantId }) => sourceVariantId ?? sourceProductId ?? [],
          )}
          onChoose={(item) =>
            run('add', async () => {
              await addItemsToRequest(id, [{ item, quantity: 1 }]);
              setIsAdding(false);
            })()
          }
        />
      ) : null}
      {isNext && inTransit && isExternal && mode === 'look' ? (
        <View style={atoms.gapSm}>
          <TextField
            label="Received by"
            placeholder="Optional"
            value={delivery.receivedByName}
            onChangeText={(receivedByName) => setDelivery({ ...delivery, receivedByName })}
          />
          <TextField
            label="Proof of delivery"
            placeholder="Optional, e.g. receipt number"
            value={delivery.proofNote}
            onChangeText={(proofNote) => setDelivery({ ...delivery, proofNote })}
          />
        </View>
      ) : null}
      {sends && (status === 'correction' || status === 'received_match') ? (
        <ResolveTransfer transfer={transfer} mayReturn={receives} />
      ) : null}

      {sends || receives ? <TransferPeople transfer={transfer} /> : null}
      <TransferTalk
        transfer={transfer}
        branchId={scope.branchId}
        message={comment}
        onMessage={onComment}
        onPost={postComment}
        mayWrite={sends || receives}
      />
      {showsSlip ? (
        <TransferSlipPreview transfer={transfer} scope={scope} onClose={() => setShowsSlip(false)} />
      ) : null}
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  icons: { flexDirection: 'row' },
  route: { fontSize: fontSize.title, fontWeight: fontWeight.bold },
});
