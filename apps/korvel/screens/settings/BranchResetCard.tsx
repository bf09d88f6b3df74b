import { useState } from 'react';
import { View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { type BranchResetResult, resetBranchData } from '@/apps/korvel/services/sync/branchDataResetService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';

export interface BranchResetCardProps {
  hasResetPin: boolean;
  hasOwnerPin: boolean;
}

export function BranchResetCard({ hasResetPin, hasOwnerPin }: BranchResetCardProps) {
  const session = useVerifiedKorvelSession();
  const [isOpen, setOpen] = useState(false);
  const [result, setResult] = useState<BranchResetResult>();
  if (!session || !isOwnerHere(session.role)) return null;
  return (
    <KitSectionCard title="Reset this branch">
      <View style={atoms.gapMd}>
        <AppText muted>
          Deletes all products with their prices, sales, cash, expenses, suppliers and orders of this branch
          for good, on every device, its customers or patients with their records, and the hours, pay and
          loans of its staff. Settings, staff files and other branches stay.
        </AppText>
        {hasResetPin ? null : <AppText muted>Create a Reset PIN above before resetting branch data.</AppText>}
        <KitButton
          compact
          tone="danger"
          label="Reset branch data"
          disabled={!hasResetPin}
          onPress={() => setOpen(true)}
          style={{ alignSelf: 'flex-start' }}
        />
        <Outcome
          text={
            result
              ? fillText(
                  result.isHeard
                    ? 'Verified clean · {count} cloud records removed · online linked devices notified now'
                    : 'Verified clean · {count} cloud records removed · linked devices will clear automatically on reconnect',
                  { count: result.removed.toLocaleString('en-PH') },
                )
              : ''
          }
          isGood
        />
      </View>
      {isOpen ? (
        <ResetForm
          branchName={session.branchName}
          hasOwnerPin={hasOwnerPin}
          onReset={(next) => {
            setOpen(false);
            setResult(next);
          }}
          onClose={() => setOpen(false)}
        />
      ) : null}
    </KitSectionCard>
  );
}

interface ResetFormProps {
  branchName?: string;
  hasOwnerPin: boolean;
  onReset: (result: BranchResetResult) => void;
  onClose: () => void;
}

function ResetForm({ branchName, hasOwnerPin, onReset, onClose }: ResetFormProps) {
  const [step, setStep] = useState('');
  const form = useForm({
    start: { resetPin: '', ownerPin: '' },
    check: ({ resetPin, ownerPin }) => ({
      resetPin: resetPin ? undefined : 'Enter the Reset PIN.',
      ownerPin: ownerPin || !hasOwnerPin ? undefined : 'Enter the Owner PIN.',
    }),
    async save({ resetPin, ownerPin }) {
      try {
        onReset(await resetBranchData({ resetPin, ownerPin, onStep: setStep }));
      } finally {
        setStep('');
      }
    },
    failedTitle: 'Reset failed. Try again.',
  });
  const digits = { inputMode: 'numeric', secureTextEntry: true, maxLength: 6 } as const;
  return (
    <FormDialog
      form={form}
      title="Reset this branch?"
      subtitle={branchName}
      asTyped="subtitle"
      onClose={onClose}
      maxWidth={420}
      saveLabel="Delete everything"
      isDestructive
    >
      <AppText muted>
        Bring all tills online first. What one sells before it hears of the reset is deleted, too.
      </AppText>
      <AppText muted>This cannot be undone.</AppText>
      <TextField label="Reset PIN" autoFocus {...digits} {...form.text('resetPin')} />
      {hasOwnerPin ? <TextField label="Owner PIN" {...digits} {...form.text('ownerPin')} /> : null}
      {step ? (
        <AppText muted aria-live="polite">
          {step}
        </AppText>
      ) : null}
    </FormDialog>
  );
}
