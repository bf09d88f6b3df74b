/*
 * Puts together the security section: the two PINs, what the Owner PIN is asked for, blind
 * remittance, and the cards for devices, samples, resets and voids. The state of both PINs is
 * loaded once at the top and handed down, and a PIN card that changed something calls back to have
 * it loaded again. The cards for the PIN policy and for blind remittance load and save their own
 * values. Throughout, a write is awaited before the new load, and what is shown comes from the
 * load and not from a guess at the result.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { NewPinForm } from '@/apps/korvel/components/settings/NewPinForm';
import { OwnerPinForm } from '@/apps/korvel/components/settings/OwnerPinForm';
import { OwnerPinPrompt } from '@/apps/korvel/components/settings/OwnerPinPrompt';
import { RemovePinForm } from '@/apps/korvel/components/settings/RemovePinForm';
import { Outcome, ToggleRow } from '@/apps/korvel/components/settings/SettingRows';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { giveRecoveryCode, needsRecoveryCode } from '@/apps/korvel/services/session/login/offerRecoveryCode';
import { requireOwnerAtCounter } from '@/apps/korvel/services/session/rights/ownersDeeds';
import { saveBusinessSettings } from '@/apps/korvel/services/settings/businessSettings';
import {
  clearInventoryResetPin,
  hasInventoryResetPin,
  setInventoryResetPin,
} from '@/apps/korvel/services/settings/inventoryResetPinService';
import { getOwnerPinPolicy, setOwnerPinRequirement } from '@/apps/korvel/services/settings/ownerPinPolicy';
import { SETTINGS_RIGHTS } from '@/apps/korvel/services/settings/settingsRights';
import {
  OWNER_PIN_ACTION_LABELS,
  OWNER_PIN_ACTIONS,
  type OwnerPinAction,
} from '@/apps/korvel/services/settings/settingsStores';
import {
  clearVoidPin,
  hasVoidPin,
  PIN_REPLACED,
  pinInPlaceOfOwn,
  verifyVoidPin,
} from '@/apps/korvel/services/settings/voidPinService';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { BranchResetCard } from './BranchResetCard';
import { SampleDataCard } from './SampleDataCard';
import { SettingsPage } from './SettingsPage';
import { VoidsCard } from './VoidsCard';

export function SecurityTab() {
  const session = useVerifiedKorvelSession();
  const { businessId } = useBusinessWorkspace();
  // One load for the PIN cards, the policy card and the reset card, so that a PIN set in one of
  // them is known to the others as soon as again() has run.
  const { value: isSet, again } = useLoaded({
    of: session?.branchId,
    domains: ['settings'],
    // The answers are awaited one after another and arrive as one object, so no card sees half of
    // them. A failure of pinInPlaceOfOwn is caught and counts as "not replaced"; a failure of one
    // of the others rejects the whole load.
    load: async () => ({
      owner: await hasVoidPin(),
      isReplaced: (await pinInPlaceOfOwn().catch(() => undefined)) !== undefined,
      reset: await hasInventoryResetPin(),
      lacksCode: await needsRecoveryCode(),
    }),
  });
  // While nothing is loaded the PIN cards get undefined, show "…" and keep their button locked.
  // AskedForCard and BranchResetCard get false instead, so for that moment they are told that
  // there is no PIN.
  return (
    <SettingsPage>
      <PinCard
        kind="owner"
        title="Owner PIN"
        hint="It opens what only you may do: the way back from Cashier View, past hours, voids. It holds on every till of this branch."
        isSet={isSet?.owner}
        isReplaced={isSet?.isReplaced}
        lacksCode={isSet?.lacksCode}
        onChanged={again}
      />
      <AskedForCard hasPin={isSet?.owner ?? false} />
      <PinCard
        kind="reset"
        title="Reset PIN"
        hint="Asked for before the inventory or the whole branch is reset. It is another one than your Owner PIN, and holds on this device."
        isSet={isSet?.reset}
        onChanged={again}
      />
      <KitSectionCard
        title="Connected devices"
        actionLabel="Open"
        onAction={() => void pushRoute('/korvel/pos-terminals')}
      >
        <AppText muted>See every device that works for this branch, and take a lost one out.</AppText>
      </KitSectionCard>
      <BlindRemittanceCard businessId={businessId} />
      <SampleDataCard />
      <BranchResetCard hasResetPin={isSet?.reset ?? false} hasOwnerPin={isSet?.owner ?? false} />
      {/* Last: it is as long as there was trouble, and comes once that is known. */}
      <VoidsCard />
    </SettingsPage>
  );
}

/**
 * What differs between the two PINs as far as words and state go. Which form opens and which
 * service saves or clears follows from `kind` inside the card.
 */
interface PinCardProps {
  kind: 'owner' | 'reset';
  title: string;
  hint: string;
  /**
   * Three states: undefined is not known yet and locks the button, false offers "Set a PIN", true
   * offers to change or remove it.
   */
  isSet: boolean | undefined;
  /** Another one holds than that which was set here. */
  isReplaced?: boolean;
  /** Whoever forgets this PIN has no other way in. */
  lacksCode?: boolean;
  /**
   * Makes the parent load again. The card keeps no copy of whether a PIN is set, so without this
   * call its chip would go on showing the old state.
   */
  onChanged: () => void;
}

/**
 * Serves both PINs. `open` names the one layer in view, so two of them cannot be open together. A
 * form that succeeds ends in tell(), one that is given up ends in close(), which leaves the last
 * message as it was.
 */
function PinCard({ kind, title, hint, isSet, isReplaced, lacksCode = false, onChanged }: PinCardProps) {
  const session = useVerifiedKorvelSession() ?? undefined;
  const [open, setOpen] = useState<'set' | 'remove' | 'code'>();
  const [said, setSaid] = useState('');
  const close = () => setOpen(undefined);
  const { act } = useAction<'set'>(sayFailure('The PIN was not saved'));
  // A first Reset PIN has no current PIN to ask for, so the owner is required at the counter
  // instead, and the form stays shut if that is refused. With one already set this step is
  // skipped, because NewPinForm is then told to ask for the current PIN. The owner kind goes
  // straight to its form.
  const startSetting = () =>
    act('set', async () => {
      // Asked before the form is open: no phone shows one layer over another.
      if (kind === 'reset' && !isSet) await requireOwnerAtCounter('reset_pin');
      setOpen('set');
    });

  // The end of a successful save or removal: the layer closes, the text is kept for the card, and
  // the parent loads again so that chip and buttons match. The text is not seen while isReplaced
  // holds, as PIN_REPLACED takes its place.
  function tell(text: string) {
    close();
    setSaid(text);
    onChanged();
  }

  return (
    <KitSectionCard title={title}>
      <View style={atoms.gapMd}>
        <AppText muted>{hint}</AppText>
        <View style={atoms.lineWrap}>
          <View>
            {isSet === undefined ? (
              <KitStatusChip label="…" />
            ) : (
              <KitStatusChip tone={isSet ? 'success' : 'warning'} label={isSet ? 'PIN set' : 'No PIN yet'} />
            )}
          </View>
          <KitButton
            compact
            tone={isSet ? 'secondary' : 'primary'}
            label={isSet ? 'Change PIN' : 'Set a PIN'}
            disabled={isSet === undefined}
            onPress={startSetting}
          />
          {isSet ? (
            <KitButton compact tone="quiet" label="Remove PIN" onPress={() => setOpen('remove')} />
          ) : null}
          {isSet && lacksCode ? (
            <KitButton compact tone="quiet" label="Get a recovery code" onPress={() => setOpen('code')} />
          ) : null}
        </View>
        {isReplaced ? <AppText>{PIN_REPLACED}</AppText> : <Outcome text={said} isGood />}
      </View>
      {open === 'set' && kind === 'owner' ? (
        <OwnerPinForm onSaved={() => tell('Owner PIN saved.')} onClose={close} />
      ) : null}
      {open === 'set' && kind === 'reset' ? (
        <NewPinForm
          title={title}
          hint={hint}
          asksForCurrent={isSet}
          save={(pin, current) => setInventoryResetPin(pin, session, current)}
          onSaved={() => tell('Inventory reset PIN saved.')}
          onClose={close}
        />
      ) : null}
      {open === 'code' ? (
        <OwnerPinPrompt
          title={title}
          text="Enter the Owner PIN to see a recovery code, which opens your business if you forget the PIN."
          verify={async (pin) => (await verifyVoidPin(pin)).authorized}
          onAuthorized={async () => {
            // The prompt goes first, so that it does not stand over whatever giving the code
            // brings up.
            close();
            // Loads again only on a truthy answer, so that needsRecoveryCode is asked anew.
            // Otherwise nothing changed and the offer of a code stays.
            if (await giveRecoveryCode()) onChanged();
          }}
          onCancel={close}
        />
      ) : null}
      {open === 'remove' ? (
        <RemovePinForm
          title={kind === 'owner' ? 'Remove the Owner PIN?' : 'Remove the Reset PIN?'}
          hint={
            kind === 'owner'
              ? 'Refunds and large discounts then need nobody but the cashier, and only you can void a paid sale.'
              : 'Nobody can reset the inventory or the branch without one.'
          }
          remove={(current) =>
            kind === 'owner' ? clearVoidPin(session, current) : clearInventoryResetPin(session, current)
          }
          onRemoved={() => tell(kind === 'owner' ? 'Owner PIN removed.' : 'Inventory reset PIN removed.')}
          onClose={close}
        />
      ) : null}
    </KitSectionCard>
  );
}

/**
 * One switch for each entry of OWNER_PIN_ACTIONS. `hasPin` changes only the words above them: the
 * switches can be set before there is a PIN.
 */
function AskedForCard({ hasPin }: { hasPin: boolean }) {
  const session = useVerifiedKorvelSession() ?? undefined;
  // Loaded under the fixed key 'device' and not under a branch, since the policy belongs to this
  // device. Until it is there the switches are drawn as off and locked, so that nobody flips a
  // value that is not known.
  const { value: policy, again } = useLoaded({ of: 'device', load: getOwnerPinPolicy });
  const { act } = useAction<OwnerPinAction>(sayFailure('This was not saved.'));
  return (
    <KitSectionCard title="Asks for the Owner PIN">
      <View>
        <AppText muted>
          {hasPin
            ? 'For this device. Set it on each till where it shall be otherwise.'
            : 'Without an Owner PIN nobody is asked, and only you can void a paid sale.'}
        </AppText>
        {OWNER_PIN_ACTIONS.map((action) => (
          <ToggleRow
            key={action}
            label={OWNER_PIN_ACTION_LABELS[action]}
            value={policy?.[action] ?? false}
            disabled={!policy}
            onToggle={() =>
              act(action, async () => {
                // Writes the opposite of the loaded value: an entry that is true is saved as
                // false. It must be done before again(), or the load could bring the old value
                // back.
                await setOwnerPinRequirement(action, !policy?.[action], session);
                again();
              })
            }
          />
        ))}
      </View>
    </KitSectionCard>
  );
}

/**
 * Unlike the PIN policy this belongs to the business, so it is loaded by businessId and holds in
 * its branches, as the hint says.
 */
function BlindRemittanceCard({ businessId }: { businessId: string }) {
  const { value: isOn, again } = useLoaded({
    of: businessId,
    // The comparison with true makes a profile without this field count as off. That leaves
    // undefined to mean "not loaded yet", by which the switch is locked.
    load: async () => (await getBusinessProfile(businessId)).blindRemittanceEnabled === true,
  });
  const { act } = useAction<'save'>(sayFailure('This was not saved.'));
  return (
    <KitSectionCard title="Blind remittance">
      <View style={styles.tight}>
        <ToggleRow
          label="Cashiers count without seeing the expected cash"
          hint="In all branches: the cash screen shows dots in place of its amounts."
          value={isOn ?? false}
          disabled={isOn === undefined}
          onToggle={() =>
            act('save', async () => {
              // `isOn` is still the value from before the tap: when it is true, false is saved and
              // the title says "disabled". Only this one setting is handed over.
              await saveBusinessSettings(
                { blindRemittanceEnabled: !isOn },
                {
                  action: 'branch_settings_changed',
                  title: isOn ? 'Blind remittance disabled' : 'Blind remittance enabled',
                },
                SETTINGS_RIGHTS,
              );
              // Reached only when the save went through. The switch shows the loaded value, so
              // after a failed save it stays where it was.
              again();
            })
          }
        />
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({ tight: { gap: spacing.xs } });
