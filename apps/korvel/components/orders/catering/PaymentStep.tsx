import { StyleSheet, View } from 'react-native';
import { TenderFields } from '@/apps/korvel/components/orders/TenderFields';
import { totalOfForm } from '@/apps/korvel/services/orders/cateringForm';
import { formatPeso, readAmount, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import type { CateringStepProps } from './ClientStep';

interface PaymentStepProps extends CateringStepProps {
  /** A booking that is there already is paid from its own page. */
  isNew: boolean;
  /** The event is booked: only its down payment is left to take. */
  isBooked: boolean;
}

/** Asks what is paid today, and when the rest comes. */
export function PaymentStep({ form, branch, isNew, isBooked }: PaymentStepProps) {
  const { deposit, method, eventDate, promisedPaymentDate } = form.values;
  const total = totalOfForm(form.values);
  const down = readAmount(deposit);
  return (
    <>
      {isNew ? (
        <>
          <TextField
            label="Optional down payment"
            placeholder="0.00"
            inputMode="decimal"
            selectTextOnFocus
            left={<AppText muted>₱</AppText>}
            {...form.text('deposit')}
          />
          {down > 0 || isBooked ? (
            <>
              <TenderFields
                branch={branch}
                amount={down}
                method={method}
                onMethod={(next) => form.change({ method: next })}
                reference={form.text('reference')}
              />
              <View style={styles.sum}>
                <AppText muted>Remaining balance</AppText>
                <AppText translate={false} style={atoms.bold}>
                  {formatPeso(Math.max(0, roundMoney(total - down)))}
                </AppText>
              </View>
            </>
          ) : null}
        </>
      ) : null}
      {isBooked ? null : (
        <DateInput
          label="Promised Payment Date"
          allowClear={false}
          value={promisedPaymentDate || eventDate}
          onChange={(date) => form.change({ promisedPaymentDate: date })}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  sum: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center' },
});
