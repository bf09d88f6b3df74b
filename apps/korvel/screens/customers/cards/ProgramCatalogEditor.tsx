import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { ProgramKind, RewardCatalogItem } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';
import { RewardIcon } from './RewardIcon';
import { RewardItemDialog, USES } from './RewardItemDialog';

const TITLES: Readonly<Record<ProgramKind, string>> = {
  points: 'Redemption Rewards',
  punch: 'Punch Rewards',
  membership: 'Plan Benefits & Perks',
};

function detailOf(kind: ProgramKind, { description, requirement, usage }: RewardCatalogItem): string {
  if (description) return description;
  if (kind === 'membership') return USES.find(({ key }) => key === usage)?.label ?? '';
  return fillText(kind === 'points' ? '{count} points' : '{count} stamps', { count: requirement });
}

export interface ProgramCatalogEditorProps {
  branch: BranchScope;
  kind: ProgramKind;
  /** The stamps on a full stamp card: a new reward costs as many. */
  targetCount: string;
  items: readonly RewardCatalogItem[];
  onChange: (items: readonly RewardCatalogItem[]) => void;
}

/** Edits what a card gives. It is kept once the whole card is saved. */
export function ProgramCatalogEditor({
  branch,
  kind,
  targetCount,
  items,
  onChange,
}: ProgramCatalogEditorProps) {
  const [edited, setEdited] = useState<RewardCatalogItem | 'new'>();
  const change = (id: string, part: Partial<RewardCatalogItem>) =>
    onChange(items.map((item) => (item.id === id ? { ...item, ...part } : item)));
  return (
    <View style={atoms.gapSm}>
      <View style={atoms.lineMd}>
        <View style={atoms.fill}>
          <AppText style={atoms.bold}>{TITLES[kind]}</AppText>
          <AppText muted variant="caption">
            This catalogue and its claims stay independent from the other card types.
          </AppText>
        </View>
        <KitButton compact tone="secondary" label="+ Add" onPress={() => setEdited('new')} />
      </View>
      {items.map((item) => {
        const { id, name, icon, active, requirement, membershipDurationRequirement: term } = item;
        return (
          <View key={id} style={[styles.item, !active && styles.off]}>
            <View style={atoms.lineMd}>
              <View aria-hidden style={styles.icon}>
                <RewardIcon icon={icon} size={17} color="#FFFFFF" />
              </View>
              <View style={atoms.words}>
                <AppText translate={false} numberOfLines={2} style={atoms.semibold}>
                  {name}
                </AppText>
                <AppText muted variant="caption" numberOfLines={2}>
                  {detailOf(kind, item)}
                </AppText>
                {term ? (
                  <AppText muted variant="caption">
                    {fillText('Requires {value} {unit}', { value: term.value, unit: term.unit })}
                  </AppText>
                ) : null}
              </View>
              {kind === 'membership' ? null : (
                <AppText translate={false} style={atoms.bold}>
                  {requirement.toLocaleString('en-PH')}
                </AppText>
              )}
            </View>
            <View style={styles.acts}>
              <KitButton compact tone="quiet" label="Edit" onPress={() => setEdited(item)} />
              <KitButton
                compact
                tone="quiet"
                label={active ? 'Disable' : 'Enable'}
                onPress={() => change(id, { active: !active })}
              />
              <KitButton
                compact
                tone="quiet"
                label="Remove"
                onPress={() => onChange(items.filter((other) => other.id !== id))}
              />
            </View>
          </View>
        );
      })}
      {edited ? (
        <RewardItemDialog
          branch={branch}
          kind={kind}
          targetCount={targetCount}
          item={edited === 'new' ? undefined : edited}
          onClose={() => setEdited(undefined)}
          onSave={(saved) => {
            const isKnown = items.some(({ id }) => id === saved.id);
            onChange(
              isKnown ? items.map((item) => (item.id === saved.id ? saved : item)) : [...items, saved],
            );
          }}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  item: { padding: spacing.md, borderRadius: radii.md, borderWidth: 1, borderColor: colors.border },
  off: { opacity: 0.55 },
  icon: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.sm,
    backgroundColor: '#B4610A',
  },
  acts: { flexDirection: 'row', justifyContent: 'flex-end' },
});
