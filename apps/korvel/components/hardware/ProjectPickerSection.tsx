import { type Ref, useImperativeHandle, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Project } from '@/apps/korvel/offline/hardware/projectRecords';
import { projectService } from '@/apps/korvel/services/hardware/projectService';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/** Enters a project for the form around it, which may be saved before somebody presses “Add”. */
export interface TypedProject {
  /** Undefined where none was named. */
  enter: () => Promise<Project | undefined>;
}

interface ProjectPickerSectionProps {
  businessId: string;
  branchId: string;
  selected: Pick<Project, 'id' | 'name'> | null;
  /** Whom a new project is for. */
  customer?: Pick<Project, 'customerId' | 'customerName'>;
  onSelect: (project: Project | null) => unknown;
  typedIn?: Ref<TypedProject>;
}

/**
 * Asks for which building job something is bought: found by its name or its customer's, or added on the spot.
 */
export function ProjectPickerSection(props: ProjectPickerSectionProps) {
  const { businessId, branchId, selected, customer, onSelect, typedIn } = props;
  const [text, setText] = useState('');
  const { action, act } = useAction<'add'>();
  const { value: found = [] } = useLoaded({
    of: { businessId, branchId },
    by: text,
    domains: ['projects'],
    load: () => projectService.find({ businessId, branchId }, text),
  });
  const typed = text.trim().toLowerCase();
  const choose = (project: Project | null) => {
    setText('');
    return onSelect(project);
  };
  async function enter() {
    const project = await projectService.create({ businessId, branchId, name: text, ...customer });
    await choose(project);
    return project;
  }
  const add = () =>
    act('add', () =>
      enter().catch((failure: unknown) =>
        notify('Project not saved', failure instanceof Error ? failure.message : 'Try again.'),
      ),
    );
  useImperativeHandle(typedIn, () => ({ enter: async () => (typed ? enter() : undefined) }));
  if (selected) {
    return (
      <View style={[styles.row, atoms.chosen]}>
        <View style={styles.words}>
          <AppText muted variant="caption">
            Project
          </AppText>
          <AppText translate={false} style={atoms.semibold}>
            {selected.name}
          </AppText>
        </View>
        <KitButton compact tone="quiet" label="Remove" onPress={() => choose(null)} />
      </View>
    );
  }
  const isNew = typed !== '' && !found.some(({ name }) => name.toLowerCase() === typed);
  return (
    <View style={atoms.gapXs}>
      <TextField
        label="Project"
        placeholder="Search or add project…"
        value={text}
        onChangeText={setText}
        onSubmitEditing={() => isNew && add()}
        maxLength={120}
      />
      {found.map((project) => (
        <Tappable key={project.id} onPress={() => choose(project)} style={styles.row}>
          <AppText translate={false} style={atoms.semibold}>
            {project.name}
          </AppText>
          {project.customerName ? (
            <AppText translate={false} muted variant="caption">
              {project.customerName}
            </AppText>
          ) : null}
        </Tappable>
      ))}
      {isNew ? (
        <KitButton
          tone="secondary"
          label={action ? 'Adding…' : fillText('+ Add “{name}”', { name: text.trim() })}
          busy={action !== null}
          onPress={add}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  words: { flex: 1, minWidth: 0, paddingVertical: spacing.xs },
});
