import { useState } from 'react';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { OwnerPinPrompt } from '@/apps/korvel/components/settings/OwnerPinPrompt';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { StaffPayrollSelection } from '@/apps/korvel/services/pos/payments/staffMeals';
import { agreeToMeal, type PinOwner, pinsForMeal } from '@/apps/korvel/services/settings/mealPins';
import { fillText } from '@/platform/values/filledText';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';

interface Asked {
  employee: StaffPayrollSelection;
  owners: readonly PinOwner[];
  answer: (isAgreed: boolean) => void;
}

/** Asks somebody for their PIN before a meal goes on their pay. */
export function useMealPin(branch: BranchScope) {
  const say = useVisibleText();
  const [asked, setAsked] = useState<Asked>();
  const owner = asked?.owners[0];
  const other = asked?.owners[1];

  async function agree(employee: StaffPayrollSelection): Promise<boolean> {
    const owners = await pinsForMeal(branch, employee.employeeId).catch((error: unknown) => {
      void sayFailure('Staff Food')(error);
      return undefined;
    });
    if (!owners) return false;
    if (owners.length === 0) return true;
    return new Promise((answer) =>
      setAsked({
        employee,
        owners,
        answer(isAgreed) {
          setAsked(undefined);
          answer(isAgreed);
        },
      }),
    );
  }

  const prompt =
    asked && owner ? (
      <OwnerPinPrompt
        key={owner}
        isOfStaff={owner !== 'manager'}
        title={owner === 'manager' ? 'Owner PIN' : 'Staff PIN'}
        text={say(
          owner === 'manager'
            ? fillText('To charge this meal to the pay of {name}.', { name: asked.employee.employeeName })
            : fillText('{name}, enter your PIN: this meal goes on your pay.', {
                name: asked.employee.employeeName,
              }),
        )}
        verify={(pin) => agreeToMeal(branch, asked.employee.employeeId, owner, pin)}
        onAuthorized={() => asked.answer(true)}
        onCancel={() => asked.answer(false)}
      >
        {other ? (
          <KitButton
            tone="quiet"
            label={other === 'manager' ? 'Use the Owner PIN' : 'Use their own PIN'}
            onPress={() => setAsked({ ...asked, owners: [other, owner] })}
          />
        ) : null}
      </OwnerPinPrompt>
    ) : null;

  return { agree, prompt };
}
