/*
 * Shows a branch's memberships as a searchable, paged list, looks up scanned member codes, and
 * opens one dialog for selling, renewing or cancelling. A code from the scan button and one from
 * the scanner listener take the same path, and the answer lands in a banner above the list.
 * Tapping a row or the new-member button sets a single state value, which decides whether the
 * dialog stands and in which mode. While it stands, the listener is off. The dialog writes through
 * the membership service and then closes; it hands nothing back to the list, which reads its pages
 * from that same service.
 */
import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FeeStaysNote } from '@/apps/korvel/components/customers/cards/FeeStaysNote';
import { PremiumLoyaltyCard } from '@/apps/korvel/components/customers/cards/PremiumLoyaltyCard';
import { ScanButton } from '@/apps/korvel/components/devices/ScanButton';
import { ReasonDialog } from '@/apps/korvel/components/forms/ReasonDialog';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { OtherListNote } from '@/apps/korvel/components/lists/OtherListNote';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { CustomerPickerSection } from '@/apps/korvel/components/pos/checkout/CustomerPickerSection';
import type { TypedCustomer } from '@/apps/korvel/components/pos/checkout/CustomerSearch';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { DurationType, MembershipEvent } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { qrPayloadOf } from '@/apps/korvel/offline/customers/membershipCode';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type Membership,
  type MembershipQrVerification,
  type MembershipStatus,
  membershipService,
} from '@/apps/korvel/services/customers/membershipService';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { listenToScanner } from '@/platform/scanning/scannerKeys';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { readAmount, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ScreenShownContext } from '@/ui/context/screenShown';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { MoneyField } from '@/ui/forms/MoneyField';
import { KitButton } from '@/ui/kit/KitButton';
import type { KitEmptyStateProps } from '@/ui/kit/KitEmptyState';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip, type KitStatusChipProps } from '@/ui/kit/KitStatusChip';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/**
 * The table, its plain values and the banner after a scan all take their wording from here, so a
 * status reads the same in each. Typed as a full record: a status added to the union does not
 * compile until it has a chip.
 */
const CHIPS: Record<MembershipStatus, KitStatusChipProps> = {
  active: { label: 'Active', tone: 'success' },
  expiring_soon: { label: 'Ends soon', tone: 'warning' },
  expired: { label: 'Expired', tone: 'danger' },
  cancelled: { label: 'Cancelled', tone: 'neutral' },
};
/**
 * The keys are what gets saved. The form holds the choice as plain text and casts it back to
 * DurationType without a check, so a key that is not a real duration would have to be caught here,
 * by the type of this list.
 */
const TERMS: ReadonlyArray<{ key: DurationType; label: string }> = [
  { key: 'monthly', label: 'One month' },
  { key: 'quarterly', label: 'Three months' },
  { key: 'yearly', label: 'One year' },
  { key: 'lifetime', label: 'For life' },
];

/**
 * Worded as things that have happened, because the dialog uses them as titles of history rows. A
 * new kind of event needs its line here before the code compiles.
 */
const DONE: Readonly<Record<MembershipEvent['action'], string>> = {
  created: 'Became a member',
  renewed: 'Renewed',
  cancelled: 'Cancelled',
  qr_verified: 'Shown at the counter',
};

const columns: ReadonlyArray<RecordColumn<Membership>> = [
  { title: 'Member', value: ({ benefits }) => benefits.customerName, share: 3 },
  { title: 'Code', value: ({ memberCode }) => memberCode, share: 2 },
  {
    title: 'Until',
    // The stored expiry stays the value, and the readable day is given separately as text. A
    // membership without an expiry, such as one for life, shows a dash instead of reaching dayText
    // with nothing.
    value: ({ expiresAt }) => expiresAt,
    text: ({ expiresAt }) => (expiresAt ? dayText(expiresAt) : '—'),
    share: 2,
  },
  {
    title: 'Status',
    // The label stands in for the raw key, so wherever the plain value is used it says "Ends soon"
    // and not "expiring_soon".
    value: ({ status }) => CHIPS[status].label,
    isWord: true,
    draw: ({ status }) => <KitStatusChip {...CHIPS[status]} />,
    inCard: 'chip',
    share: 2,
  },
];

/** Some shops have all their members on cards, which stand among the customers. */
const nobodyHere = (onCards: number): KitEmptyStateProps =>
  onCards === 0
    ? { title: 'There are no members yet.' }
    : {
        title:
          onCards === 1
            ? '1 member has a membership card.'
            : fillText('{count} members have a membership card.', { count: onCards }),
        subtitle: 'They stand among the customers. Here are memberships that are sold without one.',
        action: {
          label: 'Open the membership cards',
          onPress: () => void pushRoute('/korvel/customers?tab=membership_cards'),
        },
      };

/** Who has paid to be a member, and until when. */
export function MembershipScreen() {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  // Three states in one: undefined is no dialog, 'new' is a sale, and a membership is the one
  // being looked at. The dialog gets undefined for 'new', which is how it tells a sale from a
  // renewal.
  const [open, setOpen] = useState<Membership | 'new'>();
  const [filters, setFilters] = useState({ query: '' });
  // The latest answer that came back. It is set only after the lookup has succeeded, so a lookup
  // that throws leaves the banner as it was.
  const [verified, setVerified] = useState<MembershipQrVerification>();
  const found = useRecordPages<Membership>({
    of: branch,
    by: filters,
    domains: ['loyalty'],
    // The search text goes to the service with each page, so a search covers more than the rows
    // that are already loaded.
    page: (after, limit) => membershipService.pageMemberships(branch, filters.query, { after, limit }),
  });
  // Counts as 0 until it has loaded, so an empty list first says that there are no members and
  // turns to the hint about cards when the number arrives. It is read under customers as well as
  // loyalty.
  const { value: onCards = 0 } = useLoaded({
    of: branch,
    domains: ['loyalty', 'customers'],
    load: () => rewardProgramService.countEnrollments(branch, { kind: 'membership' }),
  });
  const { act } = useAction<'verify'>(sayFailure('The code was not looked up'));
  // Asks by business and not by branch, unlike the list: the member found here need not be among
  // the rows below.
  const verify = (text: string) =>
    act('verify', async () => setVerified(await membershipService.verifyQr(businessId, text)));
  // An effect event sees the values of the latest render. The listener can therefore stay
  // subscribed while verify is made anew on each render, and still look the code up in the current
  // business.
  const hear = useEffectEvent((code: string) => void verify(code));
  // Both must hold: the screen is the one being shown, and no dialog is open. Otherwise a code
  // scanned while a member is being sold would change the banner behind the dialog.
  const listens = use(ScreenShownContext) && open === undefined;
  // What listenToScanner returns is handed to React as the cleanup, so listening ends when the
  // dialog opens, the screen is hidden or the component goes. Only the flag is a dependency, hence
  // no new subscription on an ordinary render.
  useEffect(() => (listens ? listenToScanner((code) => hear(code)) : undefined), [listens]);
  return (
    <KorvelShell subtitle="Members and their terms" fillHeight showHeader>
      <RecordList
        found={found}
        columns={columns}
        onOpen={setOpen}
        empty={filters.query ? { title: 'No customer matches your search.' } : nobodyHere(onCards)}
        exported={{ fileName: 'members', title: 'Members' }}
        header={
          <>
            {vertical.dailyWork === 'gym' ? (
              <OtherListNote
                text="Who may come in, and until when, stands in a list of its own."
                route="/korvel/operations"
              />
            ) : null}
            {verified ? (
              <View
                role="status"
                style={[
                  styles.verified,
                  { backgroundColor: verified.benefitsAllowed ? '#E8FBEF' : '#FEF6E0' },
                ]}
              >
                <AppText style={atoms.bold}>{verified.message}</AppText>
                {verified.membership ? (
                  <>
                    <AppText translate={false}>{verified.membership.benefits.customerName}</AppText>
                    <KitStatusChip {...CHIPS[verified.membership.status]} />
                  </>
                ) : null}
              </View>
            ) : null}
          </>
        }
        tools={<ScanButton tone="secondary" onCode={verify} />}
        filters={{
          fields: [{ name: 'query', label: 'Name or code', kind: 'text' }],
          values: filters,
          onChange: setFilters,
        }}
        acts={[{ label: 'New member', onPress: () => setOpen('new') }]}
      />
      {open ? (
        <MembershipDialog
          branch={branch}
          membership={open === 'new' ? undefined : open}
          onClose={() => setOpen(undefined)}
        />
      ) : null}
    </KorvelShell>
  );
}

interface MembershipDialogProps {
  /**
   * Spread into a new membership, which is how the sale gets its business and its branch. A
   * renewal goes by the membership's id alone.
   */
  branch: BranchScope;
  /** Absent: a new one is sold. */
  membership?: Membership;
  /**
   * Called after a save, after leaving the form, and when the cancelling dialog closes. In that
   * last case it closes everything and does not lead back to the form.
   */
  onClose: () => void;
}

/**
 * Sells when there is no membership and renews when there is one; the same form serves both, and
 * only the sale shows the customer picker. Cancelling is a second face of this component, which
 * replaces the form with a question for the reason.
 */
function MembershipDialog({ branch, membership, onClose }: MembershipDialogProps) {
  const createdBy = useVerifiedKorvelSession()?.userId;
  // Set only by picking somebody in the section. A name that was merely typed is not here; it is
  // reached through typedIn when the form is saved.
  const [customer, setCustomer] = useState<Customer>();
  const typedIn = useRef<TypedCustomer>(null);
  const [isCancelling, setCancelling] = useState(false);
  // A sale has no history, so the loader answers with an empty list and the History section stays
  // away. It also stays away until the first load is done.
  const { value: history = [] } = useLoaded({
    of: membership?.id,
    domains: ['loyalty'],
    load: async () => (membership ? membershipService.listHistory(membership) : []),
  });
  // A renewal starts from the term and fee of last time, a sale from one year and a fee of zero.
  // These are starting values only; what is saved is read back from the form.
  const form = useForm({
    start: {
      durationType: membership?.benefits.durationType ?? 'yearly',
      fee: writeAmount(membership?.benefits.feeAmount ?? 0),
    },
    // Zero passes, so a membership can be given for nothing. Negative amounts fail, and so would
    // NaN, because comparing it with 0 is false.
    check: ({ fee }) => ({
      fee: readAmount(fee) >= 0 ? undefined : 'Enter an amount like 5 or 12.50.',
    }),
    // A renewal returns early and never looks at the customer: who the member is does not change.
    // The void makes both paths resolve to nothing.
    async save({ durationType, fee }) {
      const term = { durationType: durationType as DurationType, feeAmount: readAmount(fee) };
      if (membership) return void (await membershipService.renewMembership(membership.id, term));
      // Somebody picked goes first. Only without a pick is the section asked to enter what was
      // typed, and that waits until saving. If neither gives a person, the error stops the save
      // before a membership is created.
      const person = customer ?? (await typedIn.current?.enter());
      if (!person) throw new UserActionError('Choose a customer.');
      const { id: customerId, customerName } = person;
      await membershipService.createMembership({ ...branch, ...term, customerId, customerName, createdBy });
    },
    onSaved: onClose,
    failedTitle: 'The membership was not saved',
  });
  // This return must stay below all the hooks. Placed above one of them, it would change the
  // number of hooks between renders, which React does not allow.
  if (membership && isCancelling) {
    return (
      <ReasonDialog
        title="Cancel membership"
        subtitle={membership.benefits.customerName}
        asTyped="subtitle"
        saveLabel="Cancel membership"
        failedTitle="The membership was not cancelled"
        onGiven={(reason) => membershipService.cancelMembership(membership.id, reason)}
        onClose={onClose}
      >
        {membership.benefits.feeAmount ? <FeeStaysNote /> : null}
      </ReasonDialog>
    );
  }
  return (
    <KeyboardSafeFormModal
      visible
      title={membership?.benefits.customerName ?? 'New member'}
      subtitle={membership?.memberCode}
      preferredHeight="content"
      onClose={() => form.leave(onClose)}
      maxWidth={460}
      footer={
        <KitButton
          label={membership ? 'Renew from today' : 'Save membership'}
          busy={form.isSaving}
          onPress={form.submit}
          style={atoms.fill}
        />
      }
    >
      <View style={atoms.gapMd}>
        {membership ? <MemberCard membership={membership} /> : null}
        {membership ? null : (
          <CustomerPickerSection
            {...branch}
            selected={customer}
            total={0}
            startsOpen
            onSelect={setCustomer}
            typedIn={typedIn}
          />
        )}
        <AdaptiveOptionSelector label="How long" options={TERMS} {...form.selection('durationType')} />
        <MoneyField label="Fee in pesos" {...form.text('fee')} />
        {readAmount(form.values.fee) > 0 ? (
          <AppText muted variant="caption">
            It counts as money in your drawer.
          </AppText>
        ) : null}
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
        {membership && membership.status !== 'cancelled' ? (
          <KitButton
            compact
            tone="quiet"
            accent={colors.danger}
            label="Cancel membership"
            onPress={() => form.leave(() => setCancelling(true))}
            style={styles.start}
          />
        ) : null}
        {history.length > 0 ? (
          <KitSectionCard title="History">
            {history.map(({ id, action: done, reason: why, expiresAt, createdAt }) => (
              <KitListRow
                key={id}
                title={DONE[done]}
                subtitle={dayText(createdAt)}
                meta={why}
                right={done === 'qr_verified' || !expiresAt ? undefined : dayText(expiresAt)}
              />
            ))}
          </KitSectionCard>
        ) : null}
      </View>
    </KeyboardSafeFormModal>
  );
}

/** The card that the member shows at the counter: its code is read here, without a network. */
function MemberCard({ membership }: { membership: Membership }) {
  // The shop's name comes from the workspace and not from the membership, so the card shows the
  // name as it is now.
  const { businessName, vertical } = useBusinessWorkspace();
  // On the card the status is made from its key and not from the chip's label: 'expiring_soon'
  // becomes "EXPIRING SOON". The replace changes the first underscore only, which is enough for
  // the present statuses.
  const { benefits, memberCode, status, expiresAt } = membership;
  return (
    <PremiumLoyaltyCard
      vertical={vertical}
      businessName={businessName}
      customerName={benefits.customerName}
      cardNumber={memberCode}
      kind="membership"
      statusLabel={status.replace('_', ' ').toUpperCase()}
      expiresLabel={expiresAt ? dayText(expiresAt).toUpperCase() : 'LIFETIME'}
      qrValue={qrPayloadOf(membership)}
    />
  );
}

/**
 * In the banner, alignItems keeps the status chip as wide as its text; without it the chip would
 * stretch across. The start style does the same for the cancel button in its column.
 */
const styles = StyleSheet.create({
  start: { alignSelf: 'flex-start' },
  verified: { gap: spacing.xs, padding: spacing.md, alignItems: 'flex-start', borderRadius: radii.md },
});
