import { StyleSheet, View } from 'react-native';
import { atoms } from '@/ui/atoms';
import { DateInput, type DateInputProps } from '@/ui/forms/DateInput';
import { TimeDropdown, type TimeDropdownProps } from '@/ui/forms/TimeDropdown';

interface DateAndTimeProps {
  date: DateInputProps;
  time: TimeDropdownProps;
}

/** One moment that has to be said, in a row. */
export function DateAndTime({ date, time }: DateAndTimeProps) {
  return (
    <View style={atoms.row}>
      <View style={styles.date}>
        <DateInput allowClear={false} {...date} />
      </View>
      <View style={atoms.fill}>
        <TimeDropdown compact allowClear={false} {...time} />
      </View>
    </View>
  );
}

// A date with its year needs more than half of a small phone.
const styles = StyleSheet.create({ date: { width: 180 } });
