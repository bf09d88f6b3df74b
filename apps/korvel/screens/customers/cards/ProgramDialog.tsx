import { useState } from 'react';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { FormField } from '@/apps/korvel/components/forms/FormField';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { ProgramKind, RewardProgram } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { mergeFields } from '@/apps/korvel/offline/sync/mergeFields';
import {
  configurationOf,
  draftOfProgram,
  faultsOfProgram,
  PROGRAM_NAMES,
  type ProgramDraft,
} from '@/apps/korvel/services/customers/programDraft';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { MembershipFields } from './MembershipFields';
import { PointsFields, PunchFields } from './PointsAndPunchFields';
import { ProgramCatalogEditor } from './ProgramCatalogEditor';

const FIELDS = { points: PointsFields, punch: PunchFields, membership: MembershipFields };

export interface ProgramDialogProps {
  branch: BranchScope;
  kind: ProgramKind;
  program?: RewardProgram;
  onClose: () => void;
}

/** Asks what a card is called, what it takes, and what it gives. */
export function ProgramDialog({ branch, kind, program, onClose }: ProgramDialogProps) {
  // Somebody else may end the card, or add a reward, while this is open.
  const [opened] = useState(program);
  const say = useVisibleText();
  const form = useForm<ProgramDraft>({
    start: draftOfProgram(kind, opened, say),
    check: (draft) => faultsOfProgram(kind, draft),
    save(draft) {
      const typed = {
        ...branch,
        kind,
        name: draft.name.trim(),
        enabled: draft.enabled,
        publicRegistrationEnabled: draft.isPublic,
        configuration: configurationOf(kind, draft, opened?.configuration),
      };
      return rewardProgramService.saveProgram(program ? mergeFields(opened, typed, program) : typed);
    },
    onSaved: onClose,
    failedTitle: 'Program was not saved. Try again.',
  });
  const Fields = FIELDS[kind];
  return (
    <FormDialog
      form={form}
      title={PROGRAM_NAMES[kind]}
      onClose={onClose}
      maxWidth={640}
      saveLabel="Save Program"
    >
      <TextField label="Name" {...form.text('name')} />
      <Fields branch={branch} form={form} />
      <FormField form={form} name="catalog">
        {({ value, onChange }) => (
          <ProgramCatalogEditor
            branch={branch}
            kind={kind}
            targetCount={form.values.targetCount}
            items={value}
            onChange={onChange}
          />
        )}
      </FormField>
      <CheckRow
        label="Customers can have this card"
        checked={form.values.enabled}
        onChange={(enabled) => form.change({ enabled })}
      />
      <CheckRow
        label="They can join by themselves with the link"
        checked={form.values.isPublic}
        onChange={(isPublic) => form.change({ isPublic })}
      />
    </FormDialog>
  );
}
