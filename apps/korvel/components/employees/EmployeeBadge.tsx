import type { ReactNode } from 'react';
import { Image, View } from 'react-native';
import { roleNameOf } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitNameMark } from '@/ui/kit/KitNameMark';
import { useVisibleText } from '@/ui/language/useVisibleText';

export interface EmployeeBadgeProps {
  employee: Face & Pick<Employee, 'role' | 'appRoleEnabled' | 'position' | 'employeeNumber'>;
  /** Where they work, in place of their number. */
  branchName?: string;
  /** Stands in place of the number and the position. */
  below?: ReactNode;
  children?: ReactNode;
}

interface Face {
  fullName: string;
  photoMetadata?: { path: string };
}

export interface EmployeeFaceProps {
  employee: Face;
  size?: number;
}

/** Their photo, or the letters that stand for it. */
export function EmployeeFace({ employee: { fullName, photoMetadata }, size = 38 }: EmployeeFaceProps) {
  const uri = ownPicture(photoMetadata?.path);
  if (!uri) return <KitNameMark name={fullName} size={size} />;
  const round = { width: size, height: size, borderRadius: size / 2 };
  return <Image source={{ uri }} resizeMode="cover" aria-hidden style={round} />;
}

/** Who it is, as every list of staff shows them. */
export function EmployeeBadge({ employee, branchName, below, children }: EmployeeBadgeProps) {
  const say = useVisibleText();
  const { fullName, position, employeeNumber } = employee;
  return (
    <View style={atoms.lineMd}>
      <EmployeeFace employee={employee} />
      <View style={atoms.fill}>
        <AppText translate={false} numberOfLines={2} style={atoms.semibold}>
          {fullName}
        </AppText>
        {below ?? (
          <AppText translate={false} muted variant="caption" numberOfLines={2}>
            {[branchName ?? employeeNumber, position || say(roleNameOf(employee))]
              .filter(Boolean)
              .join(' · ')}
          </AppText>
        )}
      </View>
      {children ? <View>{children}</View> : null}
    </View>
  );
}
