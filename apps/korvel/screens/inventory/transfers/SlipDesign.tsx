import Plus from 'lucide-react-native/icons/plus';
import X from 'lucide-react-native/icons/x';
import { type Ref, useImperativeHandle } from 'react';
import { StyleSheet, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import { usualSlipColors } from '@/apps/korvel/services/inventory/transfers/transferSlip';
import { saveReceiptSettings } from '@/apps/korvel/services/settings/businessSettings';
import { getBranchReceiptProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { Tappable } from '@/ui/Tappable';
import { colors, spacing } from '@/ui/tokens';

/** White letters can be read on each of them, on a bad printer, too. */
const looks = [
  { name: 'Violet', ...usualSlipColors },
  { name: 'Blue', primary: '#1D4FC7', soft: '#EAF1FF' },
  { name: 'Green', primary: '#0B7A43', soft: '#E8FBEF' },
  { name: 'Orange', primary: '#9A5200', soft: '#FFF4E2' },
  { name: 'Red', primary: '#B91C1C', soft: '#FBEBEA' },
  { name: 'Black', primary: '#1F2937', soft: '#F1F5F9' },
] as const;

const MOST_SIGNATORIES = 4;

export interface SlipDesignHandle {
  /** Asks first where something is changed. */
  leave: (go: () => void) => void;
}

interface SlipDesignProps {
  ref?: Ref<SlipDesignHandle>;
  /** The branch that prints it. */
  scope: BranchScope;
  onSaved: () => void;
}

/** How the slips of a branch look, on all of its tills. */
export function SlipDesign({ scope, ...props }: SlipDesignProps) {
  const { value: profile } = useLoaded({
    of: scope,
    load: () => getBranchReceiptProfile(scope.businessId, scope.branchId),
  });
  return profile ? <Design profile={profile} {...props} /> : <LoadingSpinner />;
}

function Design({ ref, profile, onSaved }: Omit<SlipDesignProps, 'scope'> & { profile: BusinessProfile }) {
  const form = useForm({
    start: {
      title: profile.inventorySlipTitle ?? '',
      primary: profile.inventorySlipPrimaryColor ?? usualSlipColors.primary,
      soft: profile.inventorySlipSoftColor ?? usualSlipColors.soft,
      signatories: profile.inventorySlipSignatories ?? [],
    },
    check: ({ signatories }) =>
      signatories.some(({ label }) => !label.trim()) ? { signatories: 'Say what each one signs for.' } : {},
    save: ({ title, primary, soft, signatories }) =>
      saveReceiptSettings({
        inventorySlipTitle: title.trim(),
        inventorySlipPrimaryColor: primary,
        inventorySlipSoftColor: soft,
        inventorySlipSignatories: signatories.map(({ id, label, name }) => ({
          id,
          label: label.trim(),
          name: name.trim(),
        })),
      }),
    failedTitle: 'The slip was not changed',
    onSaved,
  });
  useImperativeHandle(ref, () => ({ leave: form.leave }));
  const { primary, signatories } = form.values;
  const change = (id: string, part: { label?: string; name?: string }) =>
    form.change({ signatories: signatories.map((one) => (one.id === id ? { ...one, ...part } : one)) });

  return (
    <View style={atoms.gapMd}>
      {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      <TextField label="Title of the slip" placeholder="INVENTORY TRANSFER" {...form.text('title')} />
      <View style={atoms.gapXs}>
        <AppText muted variant="caption">
          Color
        </AppText>
        <View role="radiogroup" aria-label="Color" style={atoms.wrap}>
          {looks.map((look) => (
            <Tappable
              key={look.name}
              role="radio"
              aria-checked={look.primary === primary}
              aria-label={look.name}
              onPress={() => form.change({ primary: look.primary, soft: look.soft })}
              style={[styles.look, look.primary === primary && styles.chosen]}
            >
              <View style={[styles.color, { backgroundColor: look.primary }]} />
            </Tappable>
          ))}
        </View>
      </View>
      <AppText style={atoms.semibold}>Signatories</AppText>
      {signatories.length === 0 ? (
        <AppText muted variant="caption">
          Requested by, approved by and received by, with the names of each transfer.
        </AppText>
      ) : null}
      {signatories.map(({ id, label, name }) => (
        <View key={id} style={atoms.line}>
          <View style={[atoms.fill, atoms.gapXs]}>
            <TextField
              aria-label="What is signed for"
              placeholder="e.g. Checked by"
              value={label}
              onChangeText={(text) => change(id, { label: text })}
            />
            <TextField
              aria-label="Name"
              placeholder="Name, if it is always the same"
              autoCapitalize="words"
              value={name}
              onChangeText={(text) => change(id, { name: text })}
            />
          </View>
          <Tappable
            aria-label="Remove signatory"
            hitSlop={8}
            onPress={() => form.change({ signatories: signatories.filter((one) => one.id !== id) })}
          >
            <X size={18} color={colors.textMuted} />
          </Tappable>
        </View>
      ))}
      {form.errors.signatories ? (
        <AppText role="alert" style={atoms.danger}>
          {form.errors.signatories}
        </AppText>
      ) : null}
      {signatories.length < MOST_SIGNATORIES ? (
        <KitButton
          compact
          tone="quiet"
          label="Add signatory"
          icon={<Plus size={16} color={colors.brand} />}
          onPress={() =>
            form.change({ signatories: [...signatories, { id: newUuid(), label: '', name: '' }] })
          }
          style={styles.start}
        />
      ) : null}
      <KitButton label="Save" busy={form.isSaving} disabled={!form.isChanged} onPress={form.submit} />
    </View>
  );
}

const styles = StyleSheet.create({
  look: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    borderWidth: 2,
    borderColor: 'transparent',
  },
  chosen: { borderColor: colors.brand },
  color: { width: 30, height: 30, borderRadius: 15 },
  start: { alignSelf: 'flex-start', marginLeft: -spacing.sm },
});
