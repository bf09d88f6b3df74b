import { StyleSheet, View } from 'react-native';
import { EmployeeFace } from '@/apps/korvel/components/employees/EmployeeBadge';
import { PictureButtons, type PictureSource } from '@/apps/korvel/components/forms/PictureButtons';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { optimizeImageAsset } from '@/apps/korvel/services/shell/optimizeImageAsset';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { pickImage } from '@/platform/paper/images';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/** The face of somebody who works here; a new one is saved at once. */
export function EmployeePhotoField({ employee, mayEdit }: { employee: Employee; mayEdit: boolean }) {
  const { action, act } = useAction<PictureSource | 'remove'>();
  const keep = (path: string) =>
    employeeService.updateEmployee(employee.id, {
      photoMetadata: { folderKey: 'employees', path, updatedAt: new Date().toISOString() },
    });

  const take = (source: PictureSource) =>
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

  return (
    <View style={styles.row}>
      <EmployeeFace employee={employee} size={72} />
      {mayEdit ? (
        <View style={styles.side}>
          <PictureButtons onTake={take} busy={action}>
            {employee.photoMetadata?.path ? (
              <KitButton compact tone="quiet" label="Remove" busy={action === 'remove'} onPress={remove} />
            ) : null}
          </PictureButtons>
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  side: { flex: 1, minWidth: 0 },
});
