import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { KorvelRole, KorvelSession } from '@/apps/korvel/offline/session/records';
import { roleManagementService } from '@/apps/korvel/services/employees/roleManagementService';
import { ROLE_LABELS } from '@/apps/korvel/services/shell/roleLabels';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/dialogs';
import { AppText } from '@/ui/AppText';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, spacing } from '@/ui/tokens';
import { RIGHTS, ROLE_CATALOGUE, type RoleEntry } from './roleTexts';

interface RoleRightsProps {
  session: KorvelSession;
  isOwner: boolean;
}

/** What each role may do in this branch. A change holds at once, and on every device of the role within seconds. */
export function RoleRights({ session, isOwner }: RoleRightsProps) {
  const [selected, setSelected] = useState<KorvelRole>('cashier');
  const entry = ROLE_CATALOGUE.find(({ role }) => role === selected);
  // Asks the cloud for what was changed elsewhere: the answer reaches every reader of the rights by itself.
  useLoaded({
    of: [session.businessId, session.branchId],
    load: () => roleManagementService.getEffectiveAccess(session.role, session),
  });
  return (
    <>
      <KitSectionCard title="Roles">
        {ROLE_CATALOGUE.map((role, index) => (
          <RoleRow
            key={role.role}
            entry={role}
            session={session}
            isSelected={role.role === selected}
            isLast={index === ROLE_CATALOGUE.length - 1}
            onPress={() => setSelected(role.role)}
          />
        ))}
      </KitSectionCard>
      {entry ? <Matrix key={selected} entry={entry} session={session} isOwner={isOwner} /> : null}
    </>
  );
}

interface RoleRowProps {
  entry: RoleEntry;
  session: KorvelSession;
  isSelected: boolean;
  isLast: boolean;
  onPress: () => void;
}

function RoleRow({ entry: { role, description }, session, isSelected, isLast, onPress }: RoleRowProps) {
  const { isActive } = useRoleRights(role, session);
  return (
    <Tappable aria-selected={isSelected} onPress={onPress} style={isSelected && styles.selected}>
      <KitListRow
        title={ROLE_LABELS[role]}
        subtitle={description}
        chip={<KitStatusChip label={isActive ? 'On' : 'Off'} tone={isActive ? 'success' : 'neutral'} />}
        last={isLast}
      />
    </Tappable>
  );
}

interface MatrixProps extends RoleRightsProps {
  entry: RoleEntry;
}

function Matrix({ entry: { role, isRequired }, session, isOwner }: MatrixProps) {
  const textOf = useKeyedText();
  const { isActive, permissions } = useRoleRights(role, session);
  const [isEditing, setEditing] = useState(false);
  /** As it will be when every tap is stored: quick ones build on each other. */
  const [wanted, setWanted] = useState<readonly string[]>();
  const saving = useRef<{ last: Promise<unknown>; list: readonly string[] | undefined }>({
    last: Promise.resolve(),
    list: undefined,
  });
  const shown = wanted ?? permissions;
  const mayEdit = isOwner && role !== 'owner';

  async function toggle(key: string) {
    const before = saving.current.list ?? permissions;
    const list = before.includes(key) ? before.filter((other) => other !== key) : [...before, key];
    saving.current.list = list;
    setWanted(list);
    const save = saving.current.last.then(() =>
      roleManagementService.saveRolePermissions(role, list, session, key),
    );
    saving.current.last = save.catch(() => undefined);
    try {
      await save;
    } catch (error) {
      await notify('Permission not saved', classifyUserFacingError(error).message);
    }
    if (saving.current.list !== list) return;
    saving.current.list = undefined;
    setWanted(undefined);
  }

  async function switchRole() {
    await roleManagementService
      .setRoleActive(role, !isActive, session)
      .catch((error) => notify('The role was not changed', classifyUserFacingError(error).message));
  }

  const hint = isEditing ? 'permission_tap_note' : role === 'owner' ? 'permission_owner_note' : undefined;
  return (
    <KitSectionCard title={ROLE_LABELS[role]}>
      <View style={styles.part}>
        {hint || !isOwner ? (
          <AppText translate={false} muted>
            {textOf(hint ?? 'permission_owner_only')}
          </AppText>
        ) : null}
        {mayEdit ? (
          <View style={styles.actions}>
            <KitButton
              label={isEditing ? 'Done Editing' : 'Edit Role'}
              tone={isEditing ? 'primary' : 'secondary'}
              onPress={() => setEditing(!isEditing)}
            />
            {isRequired ? null : (
              <KitButton
                label={isActive ? 'Switch the role off' : 'Switch the role on'}
                tone="quiet"
                onPress={switchRole}
              />
            )}
          </View>
        ) : null}
        <View style={styles.groups}>
          {RIGHTS.map(({ title, rights }) => (
            <View key={title} style={styles.group}>
              <AppText variant="caption" muted>
                {title}
              </AppText>
              {rights.map(([key, label]) =>
                isEditing ? (
                  <CheckRow
                    key={key}
                    label={label}
                    checked={shown.includes(key)}
                    onChange={() => void toggle(key)}
                  />
                ) : shown.includes(key) ? (
                  <AppText key={key} style={styles.right}>
                    {label}
                  </AppText>
                ) : (
                  <AppText key={key} style={styles.without}>
                    {label}
                  </AppText>
                ),
              )}
            </View>
          ))}
        </View>
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  selected: { backgroundColor: colors.accentSofter },
  part: { gap: spacing.md },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  groups: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.lg },
  group: { flexGrow: 1, flexBasis: 260, gap: spacing.xs },
  right: { lineHeight: 24 },
  without: { lineHeight: 24, color: colors.textMuted, textDecorationLine: 'line-through', opacity: 0.7 },
});
