/*
 * Draws a customer's name mark and name, with one muted line on how to reach them below.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitNameMark } from '@/ui/kit/KitNameMark';

/** Who it is, as every list and card shows them. */
export function CustomerBadge({
  customer: { customerName, phone, address },
  details,
  children,
}: {
  customer: Customer;
  /** Behind the number, in the reader's language. */
  details?: string;
  /**
   * Drawn after the name, such as the remove button of an attached customer.
   */
  children?: ReactNode;
}) {
  // The address stands in only when there is no phone. Empty parts are dropped before joining, so
  // no stray dot appears: "0917" without details stays "0917", and with nothing at all the line is
  // left out.
  const reached = [phone || address, details].filter(Boolean).join(' · ');
  return (
    <View style={atoms.lineMd}>
      <KitNameMark name={customerName} />
      <View style={atoms.fill}>
        <AppText translate={false} numberOfLines={2} style={atoms.semibold}>
          {customerName}
        </AppText>
        {reached ? (
          <AppText translate={false} muted variant="caption" numberOfLines={2}>
            {reached}
          </AppText>
        ) : null}
      </View>
      {children}
    </View>
  );
}
