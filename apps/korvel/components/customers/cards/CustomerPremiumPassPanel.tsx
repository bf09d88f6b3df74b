import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { LazyViewShot, type ViewCapture } from '@/apps/korvel/components/printing/LazyViewShot';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { loyaltyPublicService } from '@/apps/korvel/services/customers/loyaltyPublicService';
import { loyaltyService } from '@/apps/korvel/services/customers/loyaltyService';
import { isPassPublished } from '@/apps/korvel/services/customers/publishedLinks';
import {
  type CustomerCard,
  rewardProgramService,
} from '@/apps/korvel/services/customers/rewardProgramService';
import { isSampleCard } from '@/apps/korvel/services/customers/sampleCards';
import { shareGeneratedFile } from '@/apps/korvel/services/printing/documents/shareGeneratedFile';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { copyText } from '@/platform/device/clipboard';
import { confirm } from '@/platform/device/dialogs';
import { composeMail } from '@/platform/device/mail';
import { dateFormat } from '@/platform/values/dateFormat';
import { fillText } from '@/platform/values/filledText';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { CardAdjustments } from './CardAdjustments';
import type { PremiumCardProgram } from './CardSection';
import { CustomerPagePreview } from './CustomerPagePreview';
import { PremiumLoyaltyCard } from './PremiumLoyaltyCard';

const months = dateFormat('en-PH', { timeZone: 'Asia/Manila', month: 'short', year: 'numeric' });
const monthOf = (date: string | undefined) => (date ? months.format(new Date(date)) : undefined);

const faceOf = (card: CustomerCard): PremiumCardProgram => ({
  ...card,
  targetCount: card.program.configuration.targetCount,
  joinedLabel: monthOf(card.joinedAt),
  expiresLabel: monthOf(card.expiresAt),
});

/** Shortens a name to "Aling N.": whoever finds the link reads no full one. */
function publicLabelOf(name: string): string {
  const [first = 'Customer', ...others] = name.split(/\s+/).filter(Boolean);
  const last = others.at(-1)?.charAt(0).toUpperCase();
  return last ? `${first} ${last}.` : first;
}

export interface CustomerPremiumPassPanelProps {
  branch: BranchScope;
  customer: Customer;
}

/** A customer's card as they get it, what staff put right on it, and the ways to send it. */
export function CustomerPremiumPassPanel({ branch, customer }: CustomerPremiumPassPanelProps) {
  const { id, customerName, email } = customer;
  const { businessName, vertical } = useBusinessWorkspace();
  const mayReplace = useCan('customers.delete');
  const view = useRef<ViewCapture>(null);
  const [caption, setCaption] = useState<string>();
  const [isPageOpen, setPageOpen] = useState(false);
  const { action, act } = useAction<string>();
  const { value } = useLoaded({
    of: [branch, id],
    domains: ['loyalty'],
    load: async () => ({
      points: (await loyaltyService.getBalance(branch.businessId, id)).balance,
      cards: await rewardProgramService.cardsOfCustomer(branch, id),
      // The link waits on this device until there is a network.
      pass: await loyaltyPublicService.ensurePass(branch, id).catch(() => undefined),
    }),
  });
  const pass = value?.pass;
  const published = useLoaded({ of: pass, load: async () => pass && isPassPublished(pass) });
  if (!value) return null;
  const { points, cards } = value;
  const isPractice = cards.some((card) => isSampleCard(card.id));
  const url = pass ? loyaltyPublicService.buildUrl(pass.publicToken) : null;

  const attempt = (name: string, failure: string, work: () => Promise<string | undefined>) => () =>
    act(name, async () => {
      await work().then((done) => done && setCaption(done), sayFailure(failure));
    });
  const share = attempt('share', 'Card was not shared', async () => {
    const uri = await view.current?.capture?.();
    if (!uri) throw new UserActionError('The card is still preparing. Try again in a moment.');
    const title = fillText('{business} loyalty card for {name}', {
      business: businessName,
      name: customerName,
    });
    await shareGeneratedFile({ uri, fileName: `card-${customerName}`, mimeType: 'image/png', title });
    return undefined;
  });
  const mail = attempt('mail', 'Email could not be prepared', async () => {
    if (!email) throw new UserActionError('Add an email address to this customer profile first.');
    const lines = [
      sayOnPaper('Hi {name},', { name: customerName }),
      '',
      sayOnPaper('Here is your premium loyalty card. Track points or claim rewards here:'),
      url,
      '',
      'Powered by Zandoro',
    ];
    const subject = sayOnPaper('{business} premium loyalty card', { business: businessName });
    const words = { to: email, subject, body: lines.join('\n') };
    const picture = await view.current?.capture?.();
    const file = picture?.startsWith('data:') ? undefined : picture;
    if (file && (await composeMail({ ...words, file }))) {
      return fillText('Email composer opened for {email} with the card image attached.', { email });
    }
    // A browser's mail takes no file along: the link in it shows the card.
    if (!(await composeMail(words))) throw new UserActionError('No email app is configured on this device.');
    return fillText('Email composer opened for {email}.', { email });
  });
  const copy = attempt('copy', 'The link was not copied', async () =>
    (await copyText(url ?? '')) ? 'Link copied' : 'The link was not copied',
  );
  const replace = attempt('replace', 'Pass not synced', async () => {
    const isSure = await confirm({
      title: 'Give this customer a new link?',
      message: 'The old one and every card that was printed or sent with it stop working.',
      confirmLabel: 'New link',
      destructive: true,
    });
    if (!isSure) return undefined;
    await loyaltyPublicService.replacePass(branch, id);
    return 'The card has a new link. Send it again.';
  });
  const face = (holder: string) => (
    <PremiumLoyaltyCard
      vertical={vertical}
      businessName={businessName}
      customerName={holder}
      cardNumber={pass ? loyaltyPublicService.cardNumber(pass.publicToken) : 'ZDR-PASS-PENDING'}
      qrValue={url ?? undefined}
      points={points}
      programs={cards.map(faceOf)}
    />
  );
  const offer = (name: string, label: string, onPress: () => void, isFirst = false) => (
    <KitButton
      compact
      tone={isFirst ? 'primary' : 'secondary'}
      label={label}
      busy={action === name}
      disabled={action !== null}
      onPress={onPress}
    />
  );

  return (
    <View style={atoms.gapMd}>
      <LazyViewShot ref={view} options={{ format: 'png', quality: 1 }} style={styles.shot}>
        {face(customerName)}
      </LazyViewShot>
      <AppText muted variant="caption" aria-live="polite" style={atoms.centered}>
        {caption ??
          (isPractice
            ? 'This is a practice card. In your own shop, its code opens the customer’s own page.'
            : published.value === false
              ? 'Connect to generate this branch-specific QR pass. The card details remain available offline.'
              : 'Whoever has this link sees the points, cards and utang of this customer. Give it to them alone.')}
      </AppText>
      {url || isPractice ? (
        <View style={[atoms.wrap, styles.acts]}>
          {isPractice ? offer('page', 'See the customer’s page', () => setPageOpen(true), true) : null}
          {offer('share', 'Share Card Image', share, !isPractice)}
          {/* Nobody else can open the link of a practice card. */}
          {email && !isPractice ? offer('mail', 'Email Card', mail) : null}
          {isPractice ? null : offer('copy', 'Copy link', copy)}
          {mayReplace && !isPractice ? offer('replace', 'New link', replace) : null}
        </View>
      ) : null}
      {isPageOpen ? (
        <CustomerPagePreview
          branch={branch}
          customerId={id}
          holder={publicLabelOf(customerName)}
          cards={cards}
          face={face(publicLabelOf(customerName))}
          onClose={() => setPageOpen(false)}
        />
      ) : null}
      <CardAdjustments branch={branch} customer={customer} cards={cards} onDone={setCaption} />
    </View>
  );
}

const styles = StyleSheet.create({
  shot: { width: '100%', maxWidth: 524, alignSelf: 'center', paddingHorizontal: 2, paddingVertical: 6 },
  acts: { justifyContent: 'center', gap: spacing.sm },
});
