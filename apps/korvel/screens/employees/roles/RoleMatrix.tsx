import Check from 'lucide-react-native/icons/check';
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { ROLE_LABELS } from '@/apps/korvel/offline/session/roleLabels';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { clockText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { GuidedArea } from '@/ui/context/GuidedArea';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KitButton } from '@/ui/kit/KitButton';
import { useKeyedText, useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { type RoleEntry, rightsBySubject } from './roleTexts';

export interface RoleMatrixProps {
  entry: RoleEntry;
  session: KorvelSession;
  isOwner: boolean;
}

/** Sets what a role may do here. Every tap is stored at once, on this device first. */
export function RoleMatrix({ entry: { role, isRequired }, session, isOwner }: RoleMatrixProps) {
  const textOf = useKeyedText();
  const say = useVisibleText();
  const { isActive, permissions } = useRoleRights(role, session);
  const [isEditing, setEditing] = useState(false);
  const [status, setStatus] = useState('');
  /** The rights as they will be when every tap is stored: quick ones build on each other. */
  const [wanted, setWanted] = useState<readonly string[]>();
  const saving = useRef<{ last: Promise<unknown>; list: readonly string[] | undefined }>({
    last: Promise.resolve(),
    list: undefined,
  });
  const shown = wanted ?? permissions;
  const mayEdit = isOwner && role !== 'owner';
  const label = say(ROLE_LABELS[role]);

  async function save(list: readonly string[], changed?: string) {
    saving.current.list = list;
    setWanted(list);
    setStatus(fillText('Saving {role} feature access…', { role: label }));
    const stored = saving.current.last.then(() =>
      roleManagementService.saveRolePermissions(role, list, session, changed),
    );
    saving.current.last = stored.catch(() => undefined);
    try {
      const time = clockText((await stored).updatedAt);
      setStatus(fillText('Saved {role} feature access at {time}.', { role: label, time }));
    } catch (error) {
      const { message } = classifyUserFacingError(error);
      setStatus(fillText('Permission not saved: {reason}', { reason: say(message) }));
      // The line above may be out of sight.
      await notify('Permission not saved', message);
    }
    if (saving.current.list !== list) return;
    saving.current.list = undefined;
    setWanted(undefined);
  }

  function toggle(key: string) {
    const before = saving.current.list ?? permissions;
    const list = before.includes(key) ? before.filter((other) => other !== key) : [...before, key];
    void save(list, key);
  }

  async function switchRole() {
    if (isRequired) return setStatus(fillText('{role} stays enabled by default.', { role: label }));
    try {
      const { active } = await roleManagementService.setRoleActive(role, !isActive, session);
      setStatus(fillText(active ? '{role} enabled.' : '{role} disabled.', { role: label }));
    } catch (error) {
      setStatus(classifyUserFacingError(error).message);
    }
  }

  const hint = isEditing
    ? textOf('permission_tap_note')
    : role === 'owner'
      ? textOf('permission_owner_note')
      : isOwner
        ? say("Tap Edit Role to change this role's active permissions.")
        : textOf('permission_owner_only');
  return (
    <View style={atoms.gapMd}>
      <AppText translate={false} muted>
        {hint}
      </AppText>
      <CheckRow
        label={isActive ? 'Active' : 'Inactive'}
        checked={isActive}
        disabled={!isOwner || isRequired}
        onChange={() => void switchRole()}
      />
      <View style={atoms.wrap}>
        <GuidedArea target="roles:edit">
          <KitButton
            label={isEditing ? 'Done Editing' : 'Edit Role'}
            tone={isEditing ? 'primary' : 'secondary'}
            disabled={!mayEdit}
            onPress={() => setEditing(!isEditing)}
          />
        </GuidedArea>
        <GuidedArea target="roles:save-permissions">
          <KitButton
            label="Save permissions"
            tone="secondary"
            disabled={!isEditing}
            onPress={() => void save(saving.current.list ?? permissions)}
          />
        </GuidedArea>
      </View>
      {status ? (
        <AppText aria-live="polite" style={styles.status}>
          {status}
        </AppText>
      ) : null}
      <GuidedArea target="roles:permissions" style={styles.groups}>
        {rightsBySubject(session.businessVertical).map(({ title, rights }) => (
          <View key={title} style={styles.group}>
            <AppText style={atoms.semibold}>{title}</AppText>
            {rights.map(([key, name]) =>
              isEditing ? (
                <CheckRow key={key} label={name} checked={shown.includes(key)} onChange={() => toggle(key)} />
              ) : (
                <View key={key} style={styles.right}>
                  {shown.includes(key) ? (
                    <Check size={17} color={colors.brand} strokeWidth={2.6} />
                  ) : (
                    <View style={styles.none} />
                  )}
                  <AppText
                    aria-label={shown.includes(key) ? undefined : `${say(name)}: ${say('No')}`}
                    style={[atoms.grow, !shown.includes(key) && atoms.muted]}
                  >
                    {name}
                  </AppText>
                </View>
              ),
            )}
          </View>
        ))}
      </GuidedArea>
    </View>
  );
}

const styles = StyleSheet.create({
  status: { fontWeight: fontWeight.semibold, color: colors.brand },
  groups: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.lg },
  group: { flexGrow: 1, flexBasis: 200, gap: spacing.xs },
  right: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm, minHeight: 26 },
  none: { width: 17, alignItems: 'center' },
});
