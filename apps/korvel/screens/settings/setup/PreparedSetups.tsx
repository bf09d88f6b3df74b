import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  type SetupImportBatch,
  type SetupImportGrant,
  setupImportService,
} from '@/apps/korvel/services/setupImport/setupImportService';
import { SETUP_SCOPES } from '@/apps/korvel/services/setupImport/setupScopes';
import type { SetupScope } from '@/apps/korvel/services/setupImport/setupWorkbook';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { getDevicePairingOrigin } from '@/apps/korvel/services/updates/addresses';
import { showDialog } from '@/platform/device/dialogs';
import { sendText } from '@/platform/paper/sendText';
import { fillText } from '@/platform/values/filledText';
import { wholeTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { PreparedSetupRow } from './PreparedSetupRow';
import { ReviewSetupModal } from './ReviewSetupModal';

const messageOf = (error: unknown) => classifyUserFacingError(error).message;

/** Lets somebody else prepare what the branch begins with. They get a code, and no way in. */
export function PreparedSetups({ session }: { session: KorvelSession }) {
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const [said, setSaid] = useState<{ text: string; isGood: boolean }>();
  const [reviewed, setReviewed] = useState<SetupImportBatch>();
  const sent = useLoaded({ of: branch, load: () => setupImportService.list(branch) });
  const { action, act } = useAction<string>((error) => setSaid({ text: messageOf(error), isGood: false }));
  const batches = sent.value ?? [];
  const waiting = batches.filter(({ status }) => status === 'awaiting_owner_approval').length;
  const tell = (text: string) => {
    setSaid({ text, isGood: true });
    sent.again();
  };

  const applied = () =>
    tell('Import applied. Products, stock, customers, and employee/payroll setup are now available.');

  async function goOn(batch: SetupImportBatch) {
    await setupImportService.approve(branch, batch);
    applied();
  }

  async function reject(batch: SetupImportBatch) {
    const isSure = await showDialog({
      title: 'Reject this import?',
      message: 'No staged rows will be written.',
      choices: [
        { label: 'Cancel', value: false, style: 'cancel' },
        { label: 'Reject', value: true, style: 'destructive' },
      ],
      dismissValue: false,
    });
    if (!isSure) return;
    await act(batch.id, async () => {
      await setupImportService.reject(branch, batch);
      tell('Import rejected. No business data was changed.');
    });
  }

  return (
    <>
      <GrantCard session={session} />
      <KitSectionCard title="Review before saving" actionLabel="Refresh" onAction={sent.again}>
        <View style={atoms.gapMd}>
          <AppText muted>
            {waiting === 0
              ? 'No import is written without owner approval.'
              : fillText(
                  waiting === 1
                    ? '{count} import batch needs your decision.'
                    : '{count} import batches need your decision.',
                  { count: waiting },
                )}
          </AppText>
          {sent.state === 'ready' && batches.length === 0 ? (
            <AppText muted>Staged workbooks will appear here with row totals and validation results.</AppText>
          ) : null}
          {batches.map((batch) => (
            <PreparedSetupRow
              key={batch.id}
              batch={batch}
              isBusy={action === batch.id}
              onReview={() => setReviewed(batch)}
              onReject={() => void reject(batch)}
              onContinue={() => void act(batch.id, () => goOn(batch))}
            />
          ))}
          <Outcome text={sent.state === 'failed' ? messageOf(sent.error) : ''} isGood={false} />
          <Outcome text={said?.text ?? ''} isGood={said?.isGood ?? true} />
        </View>
      </KitSectionCard>
      {reviewed ? (
        <ReviewSetupModal
          branch={branch}
          batch={reviewed}
          onApproved={() => {
            applied();
            setReviewed(undefined);
          }}
          onClose={() => {
            setReviewed(undefined);
            // An approval that failed half-way has left its mark.
            sent.again();
          }}
        />
      ) : null}
    </>
  );
}

function GrantCard({ session }: { session: KorvelSession }) {
  const say = useVisibleText();
  const { vertical } = useBusinessWorkspace();
  const [scopes, setScopes] = useState<readonly SetupScope[]>(SETUP_SCOPES.map(([scope]) => scope));
  const [grant, setGrant] = useState<SetupImportGrant>();
  const [said, setSaid] = useState<{ text: string; isGood: boolean }>();
  const { action, act } = useAction<'grant' | 'share'>((error) =>
    setSaid({ text: messageOf(error), isGood: false }),
  );

  const create = () =>
    act('grant', async () => {
      setSaid(undefined);
      setGrant(await setupImportService.createGrant(session, scopes));
      const text =
        'One-time grant created. It expires in 60 minutes and becomes unusable after one workbook is staged.';
      setSaid({ text, isGood: true });
    });

  const share = ({ token, expires_at }: SetupImportGrant) =>
    act('share', async () => {
      const origin = getDevicePairingOrigin(vertical.id);
      const title = say('Secure Korvel setup-import grant');
      const text = [
        title,
        token,
        say(fillText('Expires: {time}', { time: wholeTimeText(expires_at) })),
        say('This code is one-time use. Do not share the owner password.'),
        origin ? `${origin}/korvel/setup-import` : 'quimbex://korvel/setup-import',
      ].join('\n');
      await sendText({ title, text });
    });

  return (
    <KitSectionCard title="Secure developer import">
      <View style={atoms.gapMd}>
        <AppText muted>
          Somebody else can prepare the workbook. They receive only an expiring one-time code; your password
          is never shared, and nothing is saved before you have approved it.
        </AppText>
        <View>
          <AppText style={atoms.semibold}>Choose allowed data</AppText>
          {SETUP_SCOPES.map(([scope, label]) => (
            <CheckRow
              key={scope}
              label={label}
              checked={scopes.includes(scope)}
              onChange={(isOn) =>
                setScopes(isOn ? [...scopes, scope] : scopes.filter((other) => other !== scope))
              }
            />
          ))}
        </View>
        <KitButton
          compact
          label={action === 'grant' ? 'Creating secure code…' : 'Create 60-minute one-time grant'}
          disabled={action === 'grant' || scopes.length === 0}
          onPress={() => void create()}
          style={styles.start}
        />
        {grant ? (
          <View style={styles.grant}>
            <AppText variant="caption" style={atoms.semibold}>
              SHOW ONCE · ONE WORKBOOK ONLY
            </AppText>
            <AppText selectable translate={false} style={styles.token}>
              {grant.token}
            </AppText>
            <KitButton compact tone="secondary" label="Share securely" onPress={() => void share(grant)} />
          </View>
        ) : null}
        <Outcome text={said?.text ?? ''} isGood={said?.isGood ?? true} />
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  start: { alignSelf: 'flex-start' },
  grant: {
    alignItems: 'flex-start',
    gap: spacing.sm,
    padding: spacing.lg,
    borderRadius: radii.md,
    backgroundColor: colors.accentSofter,
  },
  token: { fontSize: 24, lineHeight: 32, fontWeight: '700', letterSpacing: 1 },
});
