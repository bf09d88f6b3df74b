import Info from 'lucide-react-native/icons/info';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { UserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { type IssueReportContext, saveIssueReport } from '@/apps/korvel/services/sync/issueReports';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useScrollToField } from '@/ui/forms/FieldScroller';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

export interface UserFacingErrorCardProps extends UserFacingError {
  reportContext?: IssueReportContext;
  onRetry?: () => void;
  onDismiss?: () => void;
}

/** How a failed action is told, on the screen where it failed. */
export function UserFacingErrorCard({
  reportContext,
  onRetry,
  onDismiss,
  ...error
}: UserFacingErrorCardProps) {
  const { kind, title, message, recommendedAction, errorReferenceId } = error;
  const canReport = kind !== 'USER_ACTION_NEEDED';
  const card = useRef<View>(null);
  const scrollTo = useScrollToField();
  // Somebody who pressed a button at the end of a long form has to see what became of it.
  const show = useEffectEvent(() => {
    if (card.current) scrollTo(card.current);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next failure has another reference
  useEffect(() => show(), [errorReferenceId]);
  return (
    <View ref={card} role="alert" style={styles.card}>
      <View style={atoms.rowMd}>
        <View style={styles.badge}>
          <Info size={18} color={colors.brand} />
        </View>
        <View style={styles.words}>
          <AppText style={styles.title}>{title}</AppText>
          {message === title ? null : (
            <AppText muted style={styles.message}>
              {message}
            </AppText>
          )}
        </View>
      </View>
      {recommendedAction ? <AppText style={styles.action}>{recommendedAction}</AppText> : null}
      {errorReferenceId ? (
        <AppText muted selectable style={styles.reference}>
          {fillText('Reference: {id}', { id: errorReferenceId })}
        </AppText>
      ) : null}
      {onRetry || canReport || onDismiss ? (
        <View style={atoms.wrap}>
          {onRetry ? <KitButton compact label="Retry" onPress={onRetry} /> : null}
          {/* The next failure on the same card has yet to be reported. */}
          {canReport ? <ReportButton key={errorReferenceId} error={error} context={reportContext} /> : null}
          {onDismiss ? (
            <KitButton
              compact
              tone="quiet"
              label="Dismiss"
              onPress={onDismiss}
              style={onRetry || canReport ? undefined : styles.aloneInRow}
            />
          ) : null}
        </View>
      ) : null}
    </View>
  );
}

function ReportButton({ error, context }: { error: UserFacingError; context?: IssueReportContext }) {
  const [isSaved, setIsSaved] = useState(false);
  const { action, act } = useAction<'save'>();
  const progress = isSaved ? 'saved' : action ? 'saving' : 'open';

  async function report() {
    const { kind, title, message, technicalDetails, errorReferenceId } = error;
    await saveIssueReport({
      ...context,
      kind,
      title,
      message,
      sanitizedError: technicalDetails || message,
      stack: technicalDetails,
      errorReferenceId,
    });
    setIsSaved(true);
  }

  const labels = { open: 'Report Issue', saving: 'Saving...', saved: 'Issue saved' };
  return (
    <KitButton
      compact
      tone="secondary"
      label={labels[progress]}
      disabled={progress !== 'open'}
      style={progress === 'saved' ? styles.saved : styles.report}
      onPress={() => act('save', () => report().catch(() => {}))}
    />
  );
}

const styles = StyleSheet.create({
  card: {
    gap: spacing.md,
    padding: spacing.lg,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  badge: {
    width: 36,
    height: 36,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.accentSoft,
  },
  words: { flex: 1, justifyContent: 'center', gap: spacing.xs },
  title: { fontSize: fontSize.subtitle, fontWeight: fontWeight.bold },
  message: { fontSize: fontSize.body, lineHeight: 19 },
  action: { color: colors.brand, fontSize: fontSize.body, lineHeight: 19, fontWeight: fontWeight.medium },
  reference: { fontSize: fontSize.caption },
  // The button's words stand under those of the card.
  aloneInRow: { marginLeft: -spacing.lg, marginVertical: -spacing.xs },
  report: { borderColor: colors.brand },
  saved: { borderColor: colors.success, backgroundColor: colors.surface, opacity: 1 },
});
