/*
 * Connects a device for the owner: as a main device, for monitoring, or for a new branch.
 * useTarget registers the code and follows the owner's decision, and useConnectAlone claims the
 * connection once it is approved. The kind picks the texts and the page to open, which follows
 * after a short pause on the success card. An expired code leads back to the scanner, while other
 * failures can be tried again on the spot.
 */
import { StyleSheet, View } from 'react-native';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { SignInCard, useSignInAccent } from '@/apps/korvel/screens/session/SignInCard';
import { ownerPhonePairingService } from '@/apps/korvel/services/pairing/ownerPhonePairingService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';
import { ConnectionPicture } from './ConnectionPicture';
import { openConnected } from './openConnected';
import { useConnectAlone } from './useConnectAlone';
import { useTarget } from './useTarget';

type Kind = 'main' | 'monitor' | 'branch';

/**
 * `title` stands until the claim has succeeded; `doneTitle` and `done` replace it for the short
 * time before `landing` opens.
 */
const texts: Readonly<Record<Kind, Record<'title' | 'doneTitle' | 'done' | 'landing', string>>> = {
  main: {
    title: 'Open owner account on this device',
    doneTitle: 'Account opened',
    done: 'This device is now a Workspace Main Device. Opening your dashboard…',
    landing: '/korvel/dashboard',
  },
  monitor: {
    title: 'Connect this device for remote monitoring',
    doneTitle: 'Monitoring connected',
    done: 'Opening live sales, terminal, and cashbox monitoring…',
    landing: '/korvel/pos-monitoring',
  },
  branch: {
    title: 'Install this Korvel branch',
    doneTitle: 'Branch installed',
    done: 'Opening the new branch dashboard…',
    landing: '/korvel/dashboard',
  },
};

/** Time to read that it worked. */
const SHOWN_MS = 900;

/** The new device's side of the owner's own connections: the account, its watching phone, a new branch. */
export function OwnerPhoneConnectScreen({ pair = '', purpose }: { pair?: string; purpose?: string }) {
  const accent = useSignInAccent();
  const target = useTarget(pair, {
    async register() {
      // A blank code is stopped before any request. The sentence reaches the screen as it is,
      // since useTarget prefers the message of a failure to its own text.
      if (!pair.trim()) {
        throw new UserActionError(
          'This owner connection link is incomplete. Scan a new QR from the current owner device.',
        );
      }
      return ownerPhonePairingService.registerTarget(pair);
    },
    status: () => ownerPhonePairingService.targetStatus(pair),
    texts: {
      register: 'This phone could not register for owner access.',
      status: 'Approval status could not be refreshed.',
      claim: 'This phone could not open the owner account.',
    },
  });
  const { state, error, isBusy, isDone } = target;
  // Before the first answer there is no state, so the status is undefined and none of the flags
  // below is set.
  const { status } = state ?? {};
  // What the service says about a branch outranks the link: a state with 'branch_install' gives
  // 'branch' even if the purpose is 'monitor'. Until the first answer only the purpose counts, so
  // the title may change once. Any other purpose, or none, means 'main'.
  const kind: Kind =
    state?.purpose === 'branch_install' ? 'branch' : purpose === 'monitor' ? 'monitor' : 'main';
  const { title, doneTitle, done, landing } = texts[kind];
  // 'claimed' is included so that a device which missed the answer to its claim sends it again
  // instead of waiting for ever.
  const isApproved = status === 'approved' || status === 'claimed';
  // Both are final for this code: useTarget stops asking.
  const isClosed = status === 'expired' || status === 'rejected';

  const connect = () =>
    target.claim(async () => {
      await ownerPhonePairingService.claim(pair);
      // The timer starts only after the claim has succeeded and isn't awaited. So isDone is set at
      // once, and the success text is on screen for the 900 ms until the page changes.
      setTimeout(() => void openConnected(landing), SHOWN_MS);
    });
  useConnectAlone(isApproved, connect);

  // The order matters: success outranks any status, and a final status outranks the busy text.
  // With neither state nor error the first registration is still under way, which reads as
  // securing the device too.
  const text = isDone
    ? done
    : status === 'rejected'
      ? 'The current owner device rejected this request.'
      : status === 'expired'
        ? 'This one-time QR expired. Create a new QR from the owner header.'
        : isBusy || (!state && !error)
          ? 'Securing this device…'
          : 'Check the current owner device. Confirm that it shows this device, then approve it.';
  // An expired code gets a way to scan another, because trying the same one again can't help.
  // Otherwise the retry depends on how far it got: an approved device repeats only the claim,
  // which useConnectAlone won't start a second time, and any other registers again.
  return (
    <SignInCard
      picture={
        isClosed || (error && !state) ? null : (
          <ConnectionPicture
            shows={isDone ? 'done' : isBusy || !state ? 'busy' : 'waiting'}
            number={state?.number}
          />
        )
      }
      title={isDone ? doneTitle : isClosed ? 'Connection closed' : title}
      text={text}
    >
      {state?.businessName ? (
        <View style={styles.workspace}>
          <AppText translate={false} style={atoms.bold}>
            {state.businessName}
          </AppText>
          <AppText muted translate={false}>
            {state.branchName}
          </AppText>
        </View>
      ) : null}
      {error ? (
        <AppText aria-live="polite" style={atoms.danger}>
          {error}
        </AppText>
      ) : null}
      {!isDone && status === 'expired' ? (
        <KitButton
          label="Scan a new QR"
          accent={accent}
          onPress={() => void replaceRoute('/korvel/branch-qr-scanner')}
        />
      ) : !isDone && (error || isClosed) ? (
        <KitButton
          label="Try this QR again"
          accent={accent}
          busy={isBusy}
          onPress={isApproved ? connect : target.tryAgain}
        />
      ) : null}
      <AppText muted variant="caption">
        {kind === 'branch'
          ? 'Only the device approved by the workspace owner can finish.'
          : 'Only the device approved on the current owner screen can finish. The QR never contains your password.'}
      </AppText>
    </SignInCard>
  );
}

const styles = StyleSheet.create({
  workspace: { padding: spacing.lg, borderRadius: radii.md, backgroundColor: colors.accentSofter },
});
