import { useState } from 'react';
import { View } from 'react-native';
import { EmployeeFace } from '@/apps/korvel/components/employees/EmployeeBadge';
import { PictureButtons } from '@/apps/korvel/components/forms/PictureButtons';
import { usePicture } from '@/apps/korvel/components/forms/usePicture';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import type { GymMember } from '@/apps/korvel/services/fitness/fitnessEntitlements';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { Tappable } from '@/ui/Tappable';

const REFUSAL = {
  title: 'Photo access required',
  message: 'Allow camera access to take a photo of the member.',
};

/** Whom the card belongs to. Pressed, it takes a new picture. */
export function MemberFace({ member }: { member: GymMember }) {
  const [isOpen, setOpen] = useState(false);
  const { customerId, customerName, photo } = member;
  const face = { fullName: customerName, photoMetadata: photo ? { path: photo } : undefined };
  const keep = async (path: string) => {
    const photoMetadata = { path, updatedAt: new Date().toISOString() };
    try {
      await customerService.updateCustomer(customerId, { photoMetadata });
      setOpen(false);
    } catch (error) {
      await notify('Photo not saved', error instanceof UserActionError ? error.message : undefined);
    }
  };
  const { busy, take } = usePicture('employee', keep, { crop: [1, 1], refusal: REFUSAL });
  return (
    <>
      <Tappable
        aria-label={fillText('Photo of {name}', { name: customerName })}
        onPress={() => setOpen(true)}
      >
        <EmployeeFace employee={face} size={84} />
      </Tappable>
      {isOpen ? (
        <KeyboardSafeFormModal
          visible
          title={customerName}
          asTyped="title"
          maxWidth={400}
          preferredHeight="content"
          onClose={() => setOpen(false)}
        >
          <View style={[atoms.gapLg, { alignItems: 'center' }]}>
            <EmployeeFace employee={face} size={160} />
            <PictureButtons isMain onTake={take} busy={busy} />
          </View>
        </KeyboardSafeFormModal>
      ) : null}
    </>
  );
}
