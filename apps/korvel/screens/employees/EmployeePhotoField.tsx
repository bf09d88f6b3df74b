import { View } from 'react-native';
import { EmployeeFace } from '@/apps/korvel/components/employees/EmployeeBadge';
import { PictureButtons } from '@/apps/korvel/components/forms/PictureButtons';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { usePicture } from '@/apps/korvel/components/forms/usePicture';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';

const REFUSAL = {
  title: 'Photo access required',
  message: 'Allow camera access to take an employee photo.',
};

/** The face of somebody who works here; a new one is saved at once. */
export function EmployeePhotoField({ employee, mayEdit }: { employee: Employee; mayEdit: boolean }) {
  const { action, act } = useAction<'remove'>();
  const keep = async (path: string) => {
    try {
      await employeeService.updateEmployee(employee.id, {
        photoMetadata: { folderKey: 'employees', path, updatedAt: new Date().toISOString() },
      });
    } catch (error) {
      await sayFailure(path ? 'Photo not saved' : 'Photo not removed')(error);
    }
  };
  const { busy, take } = usePicture('employee', keep, { crop: [1, 1], refusal: REFUSAL });

  return (
    <View style={atoms.lineMd}>
      <EmployeeFace employee={employee} size={72} />
      {mayEdit ? (
        <View style={atoms.fill}>
          <PictureButtons onTake={take} busy={busy}>
            {employee.photoMetadata?.path ? (
              <KitButton
                compact
                tone="quiet"
                label="Remove"
                busy={action !== null}
                onPress={() => act('remove', () => keep(''))}
              />
            ) : null}
          </PictureButtons>
        </View>
      ) : null}
    </View>
  );
}
