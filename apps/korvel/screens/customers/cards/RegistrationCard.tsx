import { useRef, useState } from 'react';
import { View } from 'react-native';
import { LazyViewShot, type ViewCapture } from '@/apps/korvel/components/printing/LazyViewShot';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { RewardProgram } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { faultOfReward } from '@/apps/korvel/services/customers/programDraft';
import { isPortalPublished } from '@/apps/korvel/services/customers/publishedLinks';
import {
  buildRegistrationUrl,
  ensurePortal,
  getPortal,
  rotatePortal,
} from '@/apps/korvel/services/customers/registrationPortal';
import { registrationPosterHtml } from '@/apps/korvel/services/customers/registrationPoster';
import { shareGeneratedFile } from '@/apps/korvel/services/printing/documents/shareGeneratedFile';
import { sanitizeError, UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { confirm } from '@/platform/device/dialogs';
import { printHtml } from '@/platform/paper/print';
import { sendText } from '@/platform/paper/sendText';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { RegistrationPoster } from './RegistrationPoster';

export interface RegistrationCardProps {
  branch: BranchScope;
  programs: readonly RewardProgram[];
}

/** The link by which customers join the cards by themselves, on a sheet for the counter. */
export function RegistrationCard({ branch, programs }: RegistrationCardProps) {
  const { businessName, vertical } = useBusinessWorkspace();
  const poster = useRef<ViewCapture>(null);
  const code = useRef<ViewCapture>(null);
  const [status, setStatus] = useState<string>();
  const { action, act } = useAction<string>();
  const { value: portal } = useLoaded({
    of: branch,
    domains: ['loyalty'],
    load: async () => (await getPortal(branch)) ?? null,
  });
  const published = useLoaded({
    of: portal ?? undefined,
    load: async () => portal && isPortalPublished(portal),
  });
  const open = programs.filter(
    ({ enabled, publicRegistrationEnabled }) => enabled && publicRegistrationEnabled,
  );
  const url = portal && buildRegistrationUrl(portal.publicToken);
  const content = {
    businessName,
    url: url ?? '',
    cards: open.map(({ name }) => name),
    from: vertical.band.from,
    to: vertical.band.to,
  };

  const attempt = (name: string, failure: string, work: () => Promise<string | undefined>) => () =>
    act(name, async () => {
      await work().then(
        (done) => done && setStatus(done),
        (error: unknown) => setStatus(error instanceof UserActionError ? sanitizeError(error) : failure),
      );
    });
  const generate = attempt('portal', 'Registration QR was not created.', async () => {
    if (open.length === 0) {
      return 'Enable and save at least one card before generating the registration QR.';
    }
    const empty = open.filter(
      ({ configuration: { catalog = [] } }) => !catalog.some((item) => item.active && !faultOfReward(item)),
    );
    if (empty.length > 0) {
      return fillText(
        'Add at least one active catalogue item for {cards} before generating the registration QR.',
        { cards: empty.map(({ name }) => name).join(', ') },
      );
    }
    if (!portal) {
      await ensurePortal(branch);
      return 'Customer registration QR is saved and ready.';
    }
    const isSure = await confirm({
      title: 'Replace the link?',
      message: 'The old one and every poster that was printed with it stop working.',
      confirmLabel: 'New link',
      destructive: true,
    });
    if (!isSure) return undefined;
    await rotatePortal(branch);
    return 'A new registration QR was created. The previous link is no longer active.';
  });
  const share = attempt(
    'share',
    'The share sheet could not open. The registration link remains visible above.',
    async () => {
      const title = fillText('{business} customer registration', { business: businessName });
      await sendText({ title, url: content.url });
      return undefined;
    },
  );
  const save = attempt('save', 'The registration poster could not be saved.', async () => {
    const uri = await poster.current?.capture?.();
    if (!uri) throw new UserActionError('The registration poster is not ready yet.');
    const title = fillText('{business} registration poster', { business: businessName });
    await shareGeneratedFile({ uri, fileName: `poster-${businessName}`, mimeType: 'image/png', title });
    return 'Registration poster is ready to save, share, or print.';
  });
  const saveCode = attempt('code', 'The QR image could not be saved.', async () => {
    const uri = await code.current?.capture?.();
    if (!uri) throw new UserActionError('The registration poster is not ready yet.');
    const title = fillText('{business} registration QR', { business: businessName });
    await shareGeneratedFile({ uri, fileName: `qr-${businessName}`, mimeType: 'image/png', title });
    return 'QR image is ready to save or share. The link remains saved in this screen.';
  });
  const print = attempt('print', 'The print dialog could not be opened.', async () => {
    await printHtml(registrationPosterHtml(content));
    return 'Registration poster opened in the print dialog.';
  });
  const offer = (name: string, label: string, onPress: () => void) => (
    <KitButton
      compact
      tone="secondary"
      label={label}
      busy={action === name}
      disabled={action !== null}
      onPress={onPress}
    />
  );

  return (
    <KitSectionCard title="Customer self-registration">
      <View style={atoms.gapMd}>
        <AppText muted>
          Customers scan the code and get their card by themselves. A membership waits until you have seen its
          payment.
        </AppText>
        {status && published.value !== false ? <AppText aria-live="polite">{status}</AppText> : null}
        {url ? (
          <>
            {published.value === false ? (
              <AppText style={{ color: colors.danger }}>
                This link does not work yet. Connect this device to the internet, and log in if it asks you
                to.
              </AppText>
            ) : null}
            <LazyViewShot ref={poster} options={{ format: 'png', quality: 1 }}>
              <RegistrationPoster {...content} code={code} />
            </LazyViewShot>
            <View style={[atoms.wrap, { justifyContent: 'center' }]}>
              {offer('print', 'Print Poster', print)}
              {offer('save', 'Save Poster', save)}
              {offer('code', 'Save QR', saveCode)}
              {offer('share', 'Share Link', share)}
            </View>
          </>
        ) : null}
        <KitButton
          tone={portal ? 'quiet' : 'primary'}
          label={portal ? 'Refresh Registration QR' : 'Generate Registration QR'}
          busy={action === 'portal'}
          onPress={generate}
        />
        {portal && !url ? (
          <AppText muted>This app knows no address on the web for such pages.</AppText>
        ) : null}
      </View>
    </KitSectionCard>
  );
}
