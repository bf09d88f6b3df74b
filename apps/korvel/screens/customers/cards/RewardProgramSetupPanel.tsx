import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ProgramMedallionIcon } from '@/apps/korvel/components/customers/cards/CardSection';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { ProgramKind, RewardProgram } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { PROGRAM_NAMES } from '@/apps/korvel/services/customers/programDraft';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { KitSwitch } from '@/ui/kit/KitSwitch';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { useAction } from '@/ui/useAction';
import { PendingMemberships } from './PendingMemberships';
import { ProgramDialog } from './ProgramDialog';
import { RegistrationCard } from './RegistrationCard';

const KINDS: readonly ProgramKind[] = ['points', 'membership', 'punch'];
const PURPOSES: Readonly<Record<ProgramKind, string>> = {
  points: 'Points for what customers spend, and rewards for the points.',
  membership: 'Members pay for a time, and get more for it.',
  punch: 'A stamp for each visit or item, and a reward for a full card.',
};

export interface RewardProgramSetupPanelProps {
  branch: BranchScope;
  /** Absent: all cards, who waits for one, and the link to join. */
  focusKind?: ProgramKind;
}

/** The cards that a branch offers. */
export function RewardProgramSetupPanel({ branch, focusKind }: RewardProgramSetupPanelProps) {
  const [opened, setOpened] = useState<ProgramKind>();
  const { action, act } = useAction<ProgramKind>(sayFailure('Program was not saved. Try again.'));
  const { value: known } = useLoaded({
    of: branch,
    domains: ['loyalty'],
    load: () => rewardProgramService.listPrograms(branch),
  });
  const isLoading = known === undefined;
  const programs = known ?? [];
  // The holders of one card are listed below it, so it keeps its place while it is read.
  if (isLoading && !focusKind) return <LoadingSpinner />;
  const turn = (program: RewardProgram) =>
    act(program.kind, async () => {
      await rewardProgramService.saveProgram({ ...program, enabled: !program.enabled });
    });
  return (
    <View style={atoms.gapMd}>
      <KitSectionCard title={focusKind ? undefined : 'Customer Card Programs'}>
        {(focusKind ? [focusKind] : KINDS).map((kind, index) => {
          const program = programs.find((each) => each.kind === kind);
          return (
            <View key={kind} style={[styles.program, index === 0 && styles.first]}>
              <View style={atoms.lineMd}>
                <ProgramMedallionIcon kind={kind} size={40} />
                <View style={atoms.words}>
                  <AppText translate={!program} style={atoms.semibold}>
                    {program?.name ?? PROGRAM_NAMES[kind]}
                  </AppText>
                  <AppText muted variant="caption">
                    {PURPOSES[kind]}
                  </AppText>
                </View>
                <KitSwitch
                  name={PROGRAM_NAMES[kind]}
                  value={program?.enabled ?? false}
                  disabled={isLoading || action !== null}
                  // A card that was never set up has to be looked at first.
                  onChange={() => (program ? turn(program) : setOpened(kind))}
                />
              </View>
              <View style={styles.foot}>
                <KitStatusChip
                  label={isLoading ? '…' : program?.enabled ? 'Enabled' : 'Disabled'}
                  tone={program?.enabled ? 'success' : 'neutral'}
                />
                <KitButton
                  compact
                  tone="secondary"
                  label="Configure"
                  disabled={isLoading}
                  onPress={() => setOpened(kind)}
                />
              </View>
            </View>
          );
        })}
      </KitSectionCard>
      {focusKind ? null : (
        <>
          <PendingMemberships branch={branch} />
          <RegistrationCard branch={branch} programs={programs} />
        </>
      )}
      {opened ? (
        <ProgramDialog
          branch={branch}
          kind={opened}
          program={programs.find(({ kind }) => kind === opened)}
          onClose={() => setOpened(undefined)}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  program: { gap: 8, paddingTop: 14, marginTop: 14, borderTopWidth: 1, borderTopColor: '#E0EEEC' },
  first: { paddingTop: 0, marginTop: 0, borderTopWidth: 0 },
  foot: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
});
