import { DateAndTime } from '@/apps/korvel/components/orders/DateAndTime';
import { PaymentSelectorShell } from '@/apps/korvel/components/pos/checkout/PaymentSelectorShell';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { type AdvanceSchedule, onDay, prepOf } from '@/apps/korvel/services/orders/advanceOrderRules';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';
import { AppText } from '@/ui/AppText';
import type { DateInputProps } from '@/ui/forms/DateInput';
import { TextField, type TextFieldProps } from '@/ui/forms/TextField';

interface ScheduleFieldsProps {
  vertical: BusinessVerticalId;
  schedule: AdvanceSchedule;
  onEnter: (fields: Partial<AdvanceSchedule>) => void;
  /** The screen's own name for the date. */
  date: Pick<DateInputProps, 'label' | 'required'>;
  prep: { date: string; time: string };
  pickup: string;
  address: TextFieldProps;
}

/** When an order for another day is wanted, when its kitchen starts, and how it reaches the customer. */
export function ScheduleFields(props: ScheduleFieldsProps) {
  const { vertical, schedule, onEnter, date, prep: names, pickup, address } = props;
  const { readyDate, readyTime, fulfillmentType } = schedule;
  const prep = prepOf(schedule);
  return (
    <>
      <DateAndTime
        date={{ ...date, value: readyDate, onChange: (value) => onEnter(onDay(schedule, value)) }}
        time={{
          label: 'Pickup / delivery time',
          value: readyTime,
          onChange: (value) => onEnter({ readyTime: value }),
        }}
      />
      {isFoodService(vertical) ? (
        <>
          <DateAndTime
            date={{
              label: names.date,
              value: prep.prepDate,
              onChange: (prepDate) => onEnter({ ...prep, prepDate }),
            }}
            time={{
              label: names.time,
              value: prep.prepTime,
              onChange: (prepTime) => onEnter({ ...prep, prepTime }),
            }}
          />
          <AppText muted variant="caption">
            Kitchen prep defaults to one hour before pickup or delivery and can be changed.
          </AppText>
        </>
      ) : null}
      <PaymentSelectorShell
        methods={[
          { id: 'pickup', label: pickup },
          { id: 'delivery', label: 'Delivery' },
        ]}
        selected={fulfillmentType}
        onSelect={(id) => onEnter({ fulfillmentType: id as AdvanceSchedule['fulfillmentType'] })}
      />
      {fulfillmentType === 'delivery' ? <TextField {...address} /> : null}
    </>
  );
}
