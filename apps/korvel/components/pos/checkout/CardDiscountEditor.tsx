/*
 * Edits the discount that a senior citizen or PWD card gives on a sale. Two kinds of input leave
 * by different ways: the ID number and the guests go out through onIdNumber and onGuests, while
 * name, percent and minimum go out together through onConfigure. The component keeps no state of
 * its own, so what is typed shows only once the parent passes it back in.
 */
import { StyleSheet, View } from 'react-native';
import type { DiscountCard, PosDiscountConfiguration } from '@/apps/korvel/offline/pos/cardDiscountRecords';
import type { PosDiscount } from '@/apps/korvel/offline/pos/types';
import { lacksIdNumber, readNumber, readPercent } from '@/apps/korvel/services/pos/discounts/discountChoice';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { NumberField } from './NumberField';

interface CardDiscountEditorProps {
  card: DiscountCard;
  /**
   * The discount as it stands on this sale; whatever it leaves undefined is filled in from the
   * configuration.
   */
  discount: PosDiscount;
  configuration: PosDiscountConfiguration;
  /** Holds for every later sale of the branch, too. */
  onConfigure: (configuration: PosDiscountConfiguration) => void;
  onIdNumber: (idNumber: string) => void;
  /** Absent: nobody shares what is bought. */
  onGuests?: (guests: number) => void;
}

/**
 * Guided by its props alone: the guests field appears only with onGuests, and the ID error only
 * while lacksIdNumber holds for the discount.
 */
export function CardDiscountEditor(props: CardDiscountEditorProps) {
  const { card, discount, configuration, onConfigure, onIdNumber, onGuests } = props;
  // The sale's own value wins over the branch's, field by field. Because of ??, a rate of 0 or an
  // empty name counts as set and is kept. Each edit sends this whole object with one field
  // replaced: with a rate of 20 on the sale and 10 in the configuration, changing only the name
  // sends 20 along as the percentage.
  const shown: PosDiscountConfiguration = {
    name: discount.name ?? configuration.name,
    percentage: discount.rate ?? configuration.percentage,
    minimumSubtotal: discount.minimumSubtotal ?? configuration.minimumSubtotal,
  };
  // Every card other than 'senior' gets the PWD wording, so a further kind of card would need its
  // own case here.
  const missing =
    card === 'senior'
      ? 'ID number is required for the senior citizen discount.'
      : 'ID number is required for the PWD discount.';
  // Missing guests count as 1, and the sentence about one guest's part appears from 2 upwards.
  // Guests are whole people: an entry of 2.7 is passed on as 2. The focus goes to the ID field on
  // opening only if the number is still lacking.
  return (
    <View style={atoms.gapSm}>
      {/* The ID number comes first: without it, the sale can't go on. */}
      <View style={atoms.row}>
        <View style={styles.wide}>
          <TextField
            label="ID No."
            required
            autoFocus={lacksIdNumber(discount)}
            placeholder="As on the card"
            autoCapitalize="characters"
            autoCorrect={false}
            value={discount.idNumber ?? ''}
            onChangeText={onIdNumber}
            error={lacksIdNumber(discount) ? missing : undefined}
          />
        </View>
        {onGuests ? (
          <View style={styles.narrow}>
            <NumberField
              label="Guests at the table"
              value={discount.guests ?? 1}
              read={readNumber}
              onChange={(guests) => onGuests(Math.floor(guests))}
            />
          </View>
        ) : null}
      </View>
      {(discount.guests ?? 1) > 1 ? (
        <AppText muted>The discount is on one guest’s part of the bill.</AppText>
      ) : null}
      <View style={atoms.row}>
        <View style={styles.wide}>
          <TextField
            label="Discount name"
            value={shown.name}
            onChangeText={(name) => onConfigure({ ...shown, name })}
          />
        </View>
        <View style={styles.narrow}>
          <NumberField
            label="Percent"
            value={shown.percentage}
            read={readPercent}
            onChange={(percentage) => onConfigure({ ...shown, percentage })}
          />
        </View>
        <View style={styles.narrow}>
          <NumberField
            label="Minimum"
            value={shown.minimumSubtotal}
            read={readNumber}
            onChange={(minimumSubtotal) => onConfigure({ ...shown, minimumSubtotal })}
          />
        </View>
      </View>
      <AppText muted variant="caption">
        Name, percent, and minimum also hold for the next sales.
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  wide: { flex: 3, minWidth: 0 },
  narrow: { flex: 2, minWidth: 0 },
});
