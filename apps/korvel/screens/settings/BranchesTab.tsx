import { useState } from 'react';
import { View } from 'react-native';
import { ConnectDeviceModal } from '@/apps/korvel/components/devices/ConnectDeviceModal';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { getAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { addBranch } from '@/apps/korvel/services/settings/branchSettings';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { BranchRow } from './BranchRow';
import { PosUnitsCard } from './PosUnitsCard';
import { SettingsPage } from './SettingsPage';

const trades = BUSINESS_VERTICALS.filter(({ livesAt }) => !livesAt).map(({ id, name, businessLabel }) => ({
  key: id,
  label: businessLabel,
  description: name,
}));

export function BranchesTab() {
  const { businessId, branchId } = useBusinessWorkspace();
  const session = useVerifiedKorvelSession();
  const known = useLoaded({
    of: businessId,
    load: () => branchService.getCachedBranches(businessId),
    known: () => branchService.peekCachedBranches(businessId),
  });
  const { value, state, again } = useLoaded({
    of: businessId,
    domains: ['settings'],
    async load() {
      const [branches, profile] = await Promise.all([
        branchService.listBranches(businessId),
        getBusinessProfile(businessId),
      ]);
      return { branches, profile };
    },
  });
  const [open, setOpen] = useState<string>();
  const [isAdding, setAdding] = useState(false);
  const [isInstalling, setInstalling] = useState(false);
  const [done, setDone] = useState('');
  // The branches that the device knows show before the cloud has answered.
  const branches: readonly BranchRecord[] = value?.branches ?? known.value ?? [];
  const isOwner = isOwnerHere(session?.role);

  return (
    <SettingsPage>
      <KitSectionCard title="Branches">
        <View style={atoms.gapMd}>
          {branches.length === 0 && state === 'loading' ? <LoadingSpinner /> : null}
          <Outcome
            text={branches.length === 0 && state === 'failed' ? 'Branches could not be loaded.' : ''}
            isGood={false}
          />
          {branches.map((branch) => (
            <BranchRow
              key={branch.id}
              branch={branch}
              branches={branches}
              profile={value?.profile}
              isCurrent={branch.id === branchId}
              isOpen={branch.id === open}
              onToggle={() => setOpen(branch.id === open ? undefined : branch.id)}
              onChanged={again}
              onDone={(text) => {
                setDone(text);
                again();
              }}
            />
          ))}
          <Outcome text={done} isGood />
          {isOwner ? (
            <View style={atoms.wrap}>
              <KitButton compact label="Add branch" onPress={() => setAdding(true)} />
              <KitButton
                compact
                tone="secondary"
                label="Install Branch by QR"
                onPress={() => setInstalling(true)}
              />
            </View>
          ) : null}
        </View>
      </KitSectionCard>
      <PosUnitsCard />
      <PosCashierCard />
      <ConnectDeviceModal
        visible={isInstalling}
        kind="branch"
        onClose={() => {
          setInstalling(false);
          again();
        }}
      />
      {isAdding ? (
        <AddBranchForm
          onAdded={(name) => {
            setAdding(false);
            setDone(fillText('{name} was added. Switch to it to begin there.', { name }));
            again();
          }}
          onClose={() => setAdding(false)}
        />
      ) : null}
    </SettingsPage>
  );
}

function AddBranchForm({ onAdded, onClose }: { onAdded: (name: string) => void; onClose: () => void }) {
  const { vertical } = useBusinessWorkspace();
  const [id] = useState(newUuid);
  const form = useForm({
    start: { branchName: '', businessVertical: vertical.id },
    check: ({ branchName }) => ({ branchName: branchName.trim() ? undefined : 'Enter the branch name.' }),
    async save(values) {
      await addBranch({ id, ...values });
      onAdded(values.branchName.trim());
    },
    failedTitle: 'Adding the branch failed.',
  });
  return (
    <FormDialog form={form} title="Add branch" onClose={onClose} saveLabel="Add branch">
      <TextField
        label="Branch name"
        placeholder="Poblacion"
        autoFocus
        autoCapitalize="words"
        {...form.text('branchName')}
      />
      <AdaptiveOptionSelector label="What it runs" options={trades} {...form.selection('businessVertical')} />
      <AppText muted>
        It begins without goods, sales and staff, with the usual permissions of each role and no Owner PIN.
        The settings of the business hold there, too.
      </AppText>
    </FormDialog>
  );
}

/** Names the cashier. Whoever sells proves who they are at the till: their name is on the receipts. */
function PosCashierCard() {
  const session = useVerifiedKorvelSession();
  const { value: assigned } = useLoaded({ of: 'device', load: getAssignedPosCashier });
  const name = assigned?.name ?? session?.firstName ?? session?.email?.split('@')[0];
  return (
    <KitSectionCard title="POS Cashier">
      <View style={atoms.lineWrap}>
        <View style={atoms.words}>
          <AppText translate={!name} style={atoms.semibold}>
            {name ?? 'Cashier'}
          </AppText>
          <AppText muted variant="caption">
            Shown in the POS footer and on receipts for this device.
          </AppText>
        </View>
        <KitButton
          compact
          tone="secondary"
          label="Change at the till"
          onPress={() => void pushRoute('/korvel/pos')}
        />
      </View>
    </KitSectionCard>
  );
}
