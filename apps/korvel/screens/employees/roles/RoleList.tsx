import Calculator from 'lucide-react-native/icons/calculator';
import ChartColumn from 'lucide-react-native/icons/chart-column';
import Headset from 'lucide-react-native/icons/headset';
import IdCard from 'lucide-react-native/icons/id-card-lanyard';
import Package from 'lucide-react-native/icons/package';
import User from 'lucide-react-native/icons/user';
import { StyleSheet, View } from 'react-native';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { ROLE_LABELS } from '@/apps/korvel/offline/session/roleLabels';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { isFoundIn } from '@/platform/values/searchForm';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useKeyedText, useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { ROLE_CATALOGUE, type RoleEntry } from './roleTexts';

const ICONS = [IdCard, User, ChartColumn, Package, Calculator, Headset];
const TINTS = [
  { color: '#0D9488', soft: '#E6F5F3' },
  { color: '#2563EB', soft: '#EAF1FF' },
  { color: '#7C3AED', soft: '#F1EBFE' },
  { color: '#B45F00', soft: '#FBF0E2' },
  { color: '#DC2626', soft: '#FEECEC' },
];

export interface RoleListProps {
  session: KorvelSession;
  query: string;
  selected: KorvelRole | undefined;
  onSelect: (role: KorvelRole) => void;
}

export function RoleList({ session, query, selected, onSelect }: RoleListProps) {
  const say = useVisibleText();
  const found = ROLE_CATALOGUE.filter(({ role, description }) =>
    isFoundIn([ROLE_LABELS[role], description, say(ROLE_LABELS[role]), say(description)], query),
  );
  return (
    <KitSectionCard title="Roles">
      {found.length === 0 ? (
        <KitEmptyState title="No roles found" subtitle="Try a different search term." />
      ) : null}
      {found.map((entry, index) => (
        <RoleRow
          key={entry.role}
          entry={entry}
          session={session}
          isSelected={entry.role === selected}
          isLast={index === found.length - 1}
          onPress={() => onSelect(entry.role)}
        />
      ))}
    </KitSectionCard>
  );
}

interface RoleRowProps {
  entry: RoleEntry;
  session: KorvelSession;
  isSelected: boolean;
  isLast: boolean;
  onPress: () => void;
}

function RoleRow({ entry, session, isSelected, isLast, onPress }: RoleRowProps) {
  const { role, description, isRequired } = entry;
  const textOf = useKeyedText();
  const { isActive } = useRoleRights(role, session);
  const place = ROLE_CATALOGUE.indexOf(entry);
  const Icon = ICONS[place % ICONS.length] ?? User;
  const tint = TINTS[place % TINTS.length];
  return (
    <Tappable aria-selected={isSelected} onPress={onPress} style={[styles.row, isSelected && atoms.soft]}>
      <KitListRow
        icon={<Icon size={19} color={tint?.color} />}
        iconBg={tint?.soft}
        title={ROLE_LABELS[role]}
        subtitle={description}
        wraps
        rightSub={
          <View style={styles.state}>
            <View style={[styles.dot, isActive && styles.on]} />
            <AppText muted variant="caption">
              {isActive ? 'Active' : 'Inactive'}
            </AppText>
          </View>
        }
        chip={
          isRequired ? (
            <KitStatusChip label={textOf('system_role')} tone="info" />
          ) : (
            <KitStatusChip label="Custom" color="#7C3AED" />
          )
        }
        last={isLast}
      />
    </Tappable>
  );
}

const styles = StyleSheet.create({
  row: { marginHorizontal: -spacing.sm, paddingHorizontal: spacing.sm, borderRadius: radii.md },
  state: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: colors.borderStrong },
  on: { backgroundColor: '#16A34A' },
});
