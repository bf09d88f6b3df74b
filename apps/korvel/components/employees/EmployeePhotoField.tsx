import Camera from 'lucide-react-native/icons/camera';
import ImageIcon from 'lucide-react-native/icons/image';
import { StyleSheet, View } from 'react-native';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { optimizeImageAsset } from '@/apps/korvel/services/shell/optimizeImageAsset';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/dialogs';
import { pickImage } from '@/platform/images';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { EmployeeFace } from './EmployeeBadge';

type Source = 'camera' | 'library';

/** The face of somebody who works here; a new one is saved at once. */
export function EmployeePhotoField({ employee, mayEdit }: { employee: Employee; mayEdit: boolean }) {
  const { action, act } = useAction<Source | 'remove'>();
  const keep = (path: string) =>
    employeeService.updateEmployee(employee.id, {
      photoMetadata: { folderKey: 'employees', path, updatedAt: new Date().toISOString() },
    });

  const take = (source: Source) =>
    act(source, async () => {
      try {
        const picked = await pickImage({ source, crop: [1, 1] });
        if (picked.status === 'denied') {
          await notify('Photo access required', 'Allow camera access to take an employee photo.');
        }
        if (picked.status !== 'picked') return;
        const { uri, mimeType } = picked.image;
        await keep((await optimizeImageAsset({ uri, mimeType, kind: 'employee' })).thumbnailUri);
      } catch (error) {
        await notify('Photo not saved', classifyUserFacingError(error).message);
      }
    });

  const remove = () =>
    act('remove', async () => {
      await keep('').catch((error) => notify('Photo not removed', classifyUserFacingError(error).message));
    });

  const small = { compact: true, tone: 'secondary' } as const;
  const ink = { size: 16, color: colors.brand };
  return (
    <View style={styles.row}>
      <EmployeeFace employee={employee} size={72} />
      {mayEdit ? (
        <View style={styles.buttons}>
          <KitButton
            {...small}
            label="Take photo"
            icon={<Camera {...ink} />}
            busy={action === 'camera'}
            onPress={() => take('camera')}
          />
          <KitButton
            {...small}
            label="Choose file"
            icon={<ImageIcon {...ink} />}
            busy={action === 'library'}
            onPress={() => take('library')}
          />
          {employee.photoMetadata?.path ? (
            <KitButton compact tone="quiet" label="Remove" busy={action === 'remove'} onPress={remove} />
          ) : null}
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  buttons: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
});
