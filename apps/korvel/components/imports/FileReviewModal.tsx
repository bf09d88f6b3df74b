import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSaidAction } from '@/apps/korvel/components/forms/useSaidAction';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import {
  type FileChange,
  type FileChoices,
  type FileImport,
  type FileIssue,
  type FileQuestion,
  type FileResult,
  issueText,
  type Saving,
} from '@/apps/korvel/services/imports/fileImport';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors, radii, spacing } from '@/ui/tokens';

/** So many at a time: a list of 5,000 goods would hold up the device. */
const STEP = 40;
const SHOWN_ISSUES = 6;

export interface FileReviewModalProps {
  title: string;
  fileName: string;
  open: () => Promise<FileImport>;
  /** Replaces the file's own way to save, where more has to happen. */
  save?: (file: FileImport, choices: FileChoices, saving: Saving) => Promise<FileResult>;
  saveLabel?: string;
  onSaved: (result: FileResult) => unknown;
  onClose: () => void;
}

/** Shows what would become of the branch, line by line, above the button that lets it happen. */
export function FileReviewModal({
  title,
  fileName,
  open,
  save = (file, choices, saving) => file.save(choices, saving),
  saveLabel,
  onSaved,
  onClose,
}: FileReviewModalProps) {
  const [answers, setAnswers] = useState<Partial<FileChoices>>({});
  const [done, setDone] = useState(0);
  const isStopped = useRef(false);
  const { action, act, failure } = useSaidAction<'save'>();
  const isSaving = action === 'save';
  const file = useLoaded({ of: fileName, load: open });
  const choices = file.value && { ...file.value.choices, ...answers };
  const review = useLoaded({
    of: file.value && fileName,
    by: answers,
    load: async () => (file.value && choices ? file.value.review(choices) : undefined),
  });
  const { changes = [], issues = [], notes = [], questions = [], mustBeWhole } = review.value ?? {};
  const total = file.value?.total ?? 0;
  const isBlocked = total === 0 || review.state !== 'ready' || (mustBeWhole && issues.length > 0);
  const error = file.error ?? review.error;

  const start = () =>
    act('save', async () => {
      if (!file.value || !choices) return;
      isStopped.current = false;
      const saving = { onProgress: setDone, isStopped: () => isStopped.current };
      const result = await save(file.value, choices, saving);
      if (!result.isStopped) await onSaved(result);
    });

  return (
    <KeyboardSafeFormModal
      visible
      title={title}
      subtitle={fileName}
      asTyped="subtitle"
      maxWidth={620}
      // A save that has begun goes on: it is stopped by its own button.
      onClose={() => !isSaving && onClose()}
      footer={
        isSaving ? (
          <View style={[atoms.row, atoms.fill]}>
            <AppText aria-live="polite" style={atoms.grow}>
              {fillText('Saved: {done} of {total}', { done, total })}
            </AppText>
            <KitButton
              tone="secondary"
              label="Stop after this step"
              onPress={() => {
                isStopped.current = true;
              }}
            />
          </View>
        ) : (
          <View style={[atoms.row, atoms.fill]}>
            <KitButton tone="secondary" label="Cancel" onPress={onClose} />
            <KitButton
              label={
                done > 0 && done < total
                  ? fillText('Go on: {count} left', { count: total - done })
                  : (saveLabel ?? fillText('Import: {count}', { count: total }))
              }
              disabled={isBlocked}
              onPress={() => void start()}
              style={atoms.grow}
            />
          </View>
        )
      }
    >
      <View style={atoms.gapMd}>
        <Outcome text={failure} isGood={false} />
        <Outcome text={error ? classifyUserFacingError(error).message : ''} isGood={false} />
        {!error && !review.value ? <LoadingSpinner /> : null}
        {review.value ? <Counts changes={changes} /> : null}
        {notes.map((note) => (
          <AppText key={note} style={styles.note}>
            {note}
          </AppText>
        ))}
        <Issues issues={issues} mustBeWhole={mustBeWhole} />
        {questions.map((question) => (
          <Question
            key={question.choice}
            {...question}
            isOn={choices?.[question.choice] ?? true}
            disabled={isSaving || done > 0}
            onChange={(isOn) => setAnswers({ ...answers, [question.choice]: isOn })}
          />
        ))}
        <Changes changes={changes} />
      </View>
    </KeyboardSafeFormModal>
  );
}

function Counts({ changes }: { changes: readonly FileChange[] }) {
  const count = (outcome: FileChange['outcome']) => changes.filter((one) => one.outcome === outcome).length;
  return (
    <AppText style={atoms.semibold}>
      {fillText('{changed} changed · {added} new · {same} stay as they are', {
        changed: count('changed'),
        added: count('new'),
        same: count('same'),
      })}
    </AppText>
  );
}

function Issues({ issues, mustBeWhole = false }: { issues: readonly FileIssue[]; mustBeWhole?: boolean }) {
  const say = useVisibleText();
  const [shown, setShown] = useState(SHOWN_ISSUES);
  if (issues.length === 0) return null;
  return (
    <View style={styles.issues}>
      <AppText style={atoms.semibold}>
        {mustBeWhole
          ? fillText('Lines to fix, then choose the file again: {count}', { count: issues.length })
          : fillText('Please look at these: {count}', { count: issues.length })}
      </AppText>
      {issues.slice(0, shown).map((issue, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may have the same fault, and they never move
        <AppText key={index} translate={false} style={styles.issue}>
          {issueText(issue, say)}
        </AppText>
      ))}
      {issues.length > shown ? (
        <KitButton
          compact
          tone="quiet"
          label={fillText('Show more ({count})', { count: issues.length - shown })}
          onPress={() => setShown(shown + STEP)}
        />
      ) : null}
    </View>
  );
}

interface QuestionProps extends FileQuestion {
  isOn: boolean;
  disabled: boolean;
  onChange: (isOn: boolean) => void;
}

const Question = ({ title, names, label, otherwise, isOn, disabled, onChange }: QuestionProps) => (
  <View style={styles.question}>
    <AppText style={atoms.semibold}>{title}</AppText>
    <AppText muted translate={false}>
      {names}
    </AppText>
    <CheckRow label={label} checked={isOn} disabled={disabled} onChange={onChange} />
    {isOn ? null : <AppText muted>{otherwise}</AppText>}
  </View>
);

function Changes({ changes }: { changes: readonly FileChange[] }) {
  const [shown, setShown] = useState(STEP);
  return (
    <View>
      {changes.slice(0, shown).map((change, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same, and they never move
        <ChangeRow key={index} change={change} />
      ))}
      {changes.length > shown ? (
        <KitButton
          tone="quiet"
          label={fillText('Show more ({count})', { count: changes.length - shown })}
          onPress={() => setShown(shown + STEP)}
        />
      ) : null}
    </View>
  );
}

const LOOKS = {
  new: ['New', 'success'],
  changed: ['Changed', 'warning'],
  same: ['As it is', 'neutral'],
} as const;

function ChangeRow({ change: { name, outcome, values } }: { change: FileChange }) {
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
  note: { fontWeight: '600' },
  issues: { gap: 4, padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.dangerSoft },
  issue: { color: colors.danger, fontSize: 13, lineHeight: 18 },
  question: { gap: 4, padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.accentSoft },
  change: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: spacing.sm,
    paddingVertical: spacing.sm,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
});
