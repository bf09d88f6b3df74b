import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { matchesTypedPin } from '@/apps/korvel/services/pins/typedPin';
import { doesPayroll, noteMealConsent } from '@/apps/korvel/services/settings/mealConsent';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { hasVoidPin, verifyVoidPin } from './voidPinService';

export type PinOwner = 'employee' | 'manager';

/** Whose PIN is asked for before a meal goes on somebody's pay, the usual first; none where it may be charged anyway. */
export async function pinsForMeal(branch: BranchScope, employeeId: string): Promise<PinOwner[]> {
  if (await doesPayroll()) return [];
  const employee = await employeeService.getEmployee(employeeId);
  const owners: PinOwner[] = [];
  if (employee?.localPin) owners.push('employee');
  if (await hasVoidPin(branch)) owners.push('manager');
  if (owners.length > 0) return owners;
  throw new UserActionError(
    fillText('Set a PIN for {name} or for the branch first: nobody else may charge a meal to their pay.', {
      name: employee?.fullName ?? '',
    }),
  );
}

export async function agreeToMeal(
  branch: BranchScope,
  employeeId: string,
  owner: PinOwner,
  pin: string,
): Promise<boolean> {
  const employee = await employeeService.getEmployee(employeeId);
  const isRight =
    owner === 'manager'
      ? (await verifyVoidPin(pin, branch)).authorized
      : employee !== null && (await matchesTypedPin(employee, pin));
  if (isRight) noteMealConsent(employeeId, owner === 'manager' ? branch.branchId : employeeId);
  return isRight;
}
