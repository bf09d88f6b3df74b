import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSaidAction } from '@/apps/korvel/components/forms/useSaidAction';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { reviewSetup, type SetupChange } from '@/apps/korvel/services/setupImport/reviewSetup';
import {
  type SetupImportBatch,
  setupImportService,
} from '@/apps/korvel/services/setupImport/setupImportService';
import { SETUP_SCOPES } from '@/apps/korvel/services/setupImport/setupScopes';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors, spacing } from '@/ui/tokens';

/** So many at a time: a list of 5,000 goods would hold up the device. */
const STEP = 40;

export interface ReviewSetupModalProps {
  branch: BranchScope;
  batch: SetupImportBatch;
  onApprove: () => Promise<void>;
  onClose: () => void;
}

/** What would become of the branch, line by line, above the button that lets it happen. */
export function ReviewSetupModal({ branch, batch, onApprove, onClose }: ReviewSetupModalProps) {
  const [shown, setShown] = useState(STEP);
  const { action, act, failure } = useSaidAction<'approve'>();
  const { value, state, error } = useLoaded({
    of: batch.id,
    load: async () =>
      reviewSetup(
        branch,
        await setupImportService.review(branch, batch.id),
        SETUP_SCOPES.map(([scope]) => scope),
      ),
  });
  const changes = value?.changes ?? [];
  const count = (outcome: SetupChange['outcome']) => changes.filter((one) => one.outcome === outcome).length;
  return (
    <KeyboardSafeFormModal
      visible
      title="Approve reviewed import?"
      subtitle={batch.source_filename}
      maxWidth={620}
      onClose={() => action === null && onClose()}
      footer={
        <View style={[atoms.row, atoms.fill]}>
          <KitButton tone="secondary" label="Cancel" disabled={action !== null} onPress={onClose} />
          <KitButton
            label={action ? 'Applying…' : 'Approve & import'}
            disabled={state !== 'ready' || action !== null}
            onPress={() => void act('approve', onApprove)}
            style={atoms.grow}
          />
        </View>
      }
    >
      <View style={atoms.gapMd}>
        <Outcome text={failure} isGood={false} />
        <AppText muted>
          This writes the validated rows to this branch. Matching records are updated instead of duplicated.
        </AppText>
        {state === 'loading' ? <LoadingSpinner /> : null}
        <Outcome text={error ? classifyUserFacingError(error).message : ''} isGood={false} />
        {value ? (
          <AppText style={atoms.semibold}>
            {fillText('{changed} changed · {added} new · {same} stay as they are', {
              changed: count('changed'),
              added: count('new'),
              same: count('same'),
            })}
          </AppText>
        ) : null}
        {value?.issues.map((issue) => (
          <AppText key={issue} style={atoms.danger}>
            {issue}
          </AppText>
        ))}
        <View>
          {changes.slice(0, shown).map((change, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same, and they never move
            <ChangeRow key={index} change={change} />
          ))}
        </View>
        {changes.length > shown ? (
          <KitButton
            tone="quiet"
            label={fillText('Show more ({count})', { count: changes.length - shown })}
            onPress={() => setShown(shown + STEP)}
          />
        ) : null}
      </View>
    </KeyboardSafeFormModal>
  );
}

const LOOKS = {
  new: ['New', 'success'],
  changed: ['Changed', 'warning'],
  same: ['As it is', 'neutral'],
} as const;

function ChangeRow({ change: { name, outcome, values } }: { change: SetupChange }) {
  const say = useVisibleText();
  const [label, tone] = LOOKS[outcome];
  return (
    <View style={styles.change}>
      <View style={atoms.words}>
        <AppText translate={false} style={atoms.semibold}>
          {name}
        </AppText>
        {values.map((value) => (
          <AppText key={value.label} muted translate={false}>
            {say(value.label)}: {value.from === undefined ? '' : `${value.from || '—'} → `}
            {value.to || '—'}
          </AppText>
        ))}
      </View>
      <KitStatusChip label={label} tone={tone} />
    </View>
  );
}

const styles = StyleSheet.create({
  change: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: spacing.sm,
    paddingVertical: spacing.sm,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
});
