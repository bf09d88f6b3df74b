import { View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { CourierBooking } from '@/apps/korvel/offline/storefront/storefrontRecords';
import type { ManualCourierBooking } from '@/apps/korvel/services/storefront/shopOrders';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';

interface CourierFormProps {
  booked?: CourierBooking;
  usualFee: number;
  book: (booking: ManualCourierBooking) => Promise<unknown>;
}

const filled = (text: string) => text.trim() || undefined;

/** A rider whom the shop calls itself. */
export function CourierForm({ booked, usualFee, book }: CourierFormProps) {
  const form = useForm({
    start: {
      courierName: booked?.courierName ?? '',
      courierPhone: booked?.courierPhone ?? '',
      trackingNumber: booked?.trackingNumber ?? '',
      fee: String(booked?.finalFee ?? (usualFee || '')),
      notes: booked?.notes ?? '',
    },
    check: ({ courierName, fee }) => ({
      fee: readAmount(fee) >= 0 ? undefined : 'Enter an amount like 5 or 12.50.',
      courierName: courierName.trim().length < 2 ? 'Enter who brings the order.' : undefined,
    }),
    save: ({ courierName, courierPhone, trackingNumber, fee, notes }) =>
      book({
        courierName: courierName.trim(),
        courierPhone: filled(courierPhone),
        trackingNumber: filled(trackingNumber),
        fee: readAmount(fee),
        notes: filled(notes),
      }),
    failedTitle: 'The courier booking was not saved.',
  });
  return (
    <KitSectionCard title="Manual / local courier">
      <View style={atoms.gapMd}>
        <AppText muted>
          For a rider whom you call yourself. The customer sees the name and the number.
        </AppText>
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
        <TextField label="Courier or rider name" {...form.text('courierName')} />
        <TextField label="Courier phone (optional)" keyboardType="phone-pad" {...form.text('courierPhone')} />
        <TextField label="Tracking/reference (optional)" {...form.text('trackingNumber')} />
        <MoneyField label="Courier fee" {...form.text('fee')} />
        <TextField label="Booking notes (optional)" multiline {...form.longText('notes')} />
        <KitButton
          label="Save courier booking"
          tone="secondary"
          busy={form.isSaving}
          disabled={booked !== undefined && !form.isChanged}
          onPress={form.submit}
        />
      </View>
    </KitSectionCard>
  );
}
