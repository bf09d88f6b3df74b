import { StyleSheet, View } from 'react-native';
import type { SetupImportBatch } from '@/apps/korvel/services/setupImport/setupImportService';
import { SETUP_SCOPES } from '@/apps/korvel/services/setupImport/setupScopes';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip, type KitStatusTone } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, spacing } from '@/ui/tokens';

const SHOWN_ERRORS = 3;

const STATES: Readonly<Record<string, readonly [label: string, tone: KitStatusTone]>> = {
  awaiting_owner_approval: ['Needs owner approval', 'warning'],
  importing: ['Not finished', 'warning'],
  imported: ['Imported', 'success'],
  rejected: ['Rejected', 'neutral'],
};

export interface PreparedSetupRowProps {
  batch: SetupImportBatch;
  isBusy: boolean;
  onReview: () => void;
  onReject: () => void;
  /** Goes on with a setup that was stopped in the middle. */
  onContinue: () => void;
}

export function PreparedSetupRow({ batch, isBusy, onReview, onReject, onContinue }: PreparedSetupRowProps) {
  const say = useVisibleText();
  const { counts, errors } = batch.validation_summary;
  const [state, tone] = STATES[batch.status] ?? [batch.status.replaceAll('_', ' '), 'neutral'];
  const parts = SETUP_SCOPES.flatMap(([scope, label]) =>
    counts[scope] ? [`${counts[scope]} ${say(label).toLowerCase()}`] : [],
  );
  return (
    <View style={styles.row}>
      <View style={atoms.lineWrap}>
        <AppText translate={false} style={[atoms.semibold, styles.name]}>
          {batch.source_filename}
        </AppText>
        <KitStatusChip label={state} tone={tone} />
      </View>
      <AppText muted translate={parts.length === 0}>
        {parts.join(' · ') || 'No rows'}
      </AppText>
      {batch.result ? (
        <AppText muted>
          {fillText('{added} added · {updated} updated', {
            added: batch.result.added,
            updated: batch.result.updated,
          })}
        </AppText>
      ) : null}
      {errors.slice(0, SHOWN_ERRORS).map((error) => (
        <AppText key={error} style={atoms.danger}>
          {error}
        </AppText>
      ))}
      {batch.status === 'awaiting_owner_approval' ? (
        <View style={atoms.wrap}>
          <KitButton compact label="Review & approve" disabled={isBusy} onPress={onReview} />
          <KitButton compact tone="secondary" label="Reject" disabled={isBusy} onPress={onReject} />
        </View>
      ) : null}
      {batch.status === 'importing' ? (
        <KitButton
          compact
          label={isBusy ? 'Applying…' : 'Continue the import'}
          disabled={isBusy}
          onPress={onContinue}
          style={styles.start}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { gap: spacing.sm, paddingTop: spacing.md, borderTopWidth: 1, borderTopColor: colors.border },
  name: { flexShrink: 1 },
  start: { alignSelf: 'flex-start' },
});
