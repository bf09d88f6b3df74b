import type { ReactNode } from 'react';
import { View } from 'react-native';
import type { Customer } from '@/apps/korvel/offline/customers/records';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitNameMark } from '@/ui/kit/KitNameMark';

/** Who it is, as every list and card shows them. */
export function CustomerBadge({
  customer: { customerName, phone, address },
  children,
}: {
  customer: Customer;
  children?: ReactNode;
}) {
  return (
    <View style={atoms.lineMd}>
      <KitNameMark name={customerName} />
      <View style={atoms.fill}>
        <AppText translate={false} numberOfLines={1} style={atoms.semibold}>
          {customerName}
        </AppText>
        {phone || address ? (
          <AppText translate={false} muted variant="caption" numberOfLines={1}>
            {phone || address}
          </AppText>
        ) : null}
      </View>
      {children}
    </View>
  );
}
