import Pencil from 'lucide-react-native/icons/pencil';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { renameBranch } from '@/apps/korvel/services/session/setup/renameBranch';
import { fillText } from '@/platform/values/filledText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';

interface RenameBranchProps {
  businessId: string;
  branch: BranchRecord;
  onRenamed: () => void;
}

/** Renames a branch: whoever sends goods to "Branch 2" finds out which one it is, and says so. */
export function RenameBranch({ businessId, branch, onRenamed }: RenameBranchProps) {
  const [isOpen, setIsOpen] = useState(false);
  const form = useForm({
    start: { name: branch.branchName },
    check: ({ name }) => (name.trim() ? {} : { name: 'Branch name is required.' }),
    save: ({ name }) => renameBranch(businessId, branch.id, name),
    failedTitle: 'The branch name could not be updated.',
    onSaved() {
      setIsOpen(false);
      onRenamed();
    },
  });
  const label = fillText('Rename {name}', { name: branch.branchName });
  if (!isOpen) {
    return (
      <KitButton
        compact
        tone="quiet"
        label={label}
        icon={<Pencil size={16} color={colors.brand} />}
        onPress={() => setIsOpen(true)}
        style={styles.start}
      />
    );
  }
  return (
    <View style={atoms.gapSm}>
      {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      <TextField autoFocus label="Branch name" {...form.text('name')} />
      <View style={atoms.row}>
        <KitButton compact tone="secondary" label="Cancel" onPress={() => setIsOpen(false)} />
        <KitButton compact label="Save name" busy={form.isSaving} onPress={form.submit} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  start: { alignSelf: 'flex-start' },
});
