import { StyleSheet, View } from 'react-native';
import type { PricedService } from '@/apps/korvel/services/laundry/laundryServiceList';
import type { LaundryTicket } from '@/apps/korvel/services/laundry/laundryTicket';
import type { LoadPart } from '@/apps/korvel/services/laundry/laundryTickets';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount } from '@/platform/values/money';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { AppText } from '@/ui/AppText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow, type CheckRowProps } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { X } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { colors, spacing } from '@/ui/tokens';
import { leastText } from './laundryWords';

export interface LoadLine extends Pick<LoadPart, 'lineId'> {
  serviceId: string;
  quantity: string;
  /** Of a line that the ticket has already, whatever the service costs by now. */
  unitPrice?: number;
}

export const NEW_LINE: LoadLine = { serviceId: '', quantity: '1' };

export const linesOfTicket = ({ lines }: LaundryTicket): readonly LoadLine[] =>
  lines.map(({ id: lineId, quantity, ...line }) => ({ ...line, lineId, quantity: writeQuantity(quantity) }));

/** Adds to the services that are offered those that are not any more, and that a ticket has. */
export const withThoseOf = (
  services: readonly PricedService[],
  { lines }: LaundryTicket,
): readonly PricedService[] => [
  ...services,
  ...lines
    .filter(({ serviceId }) => !services.some(({ id }) => id === serviceId))
    .map(({ serviceId: id, name, unit: pricingUnit, unitPrice }) => ({
      id,
      name,
      pricingUnit,
      unitPrice,
      minimumQuantity: 1,
      rushSurchargePercent: 0,
    })),
];

export const loadOf = (services: readonly PricedService[], lines: readonly LoadLine[]): LoadPart[] =>
  lines.flatMap(({ serviceId, quantity, lineId, unitPrice }) => {
    const service = services.find(({ id }) => id === serviceId);
    if (!service) return [];
    const priced = { ...service, unitPrice: unitPrice ?? service.unitPrice };
    return { service: priced, quantity: readAmount(quantity) || 0, lineId };
  });

export const wrongLoad = (lines: readonly LoadLine[]): string | undefined =>
  lines.every(({ serviceId }) => serviceId)
    ? lines.every(({ quantity }) => readAmount(quantity) > 0)
      ? undefined
      : 'Enter how much it is.'
    : 'Choose at least one laundry service.';

interface LoadLinesProps {
  services: readonly PricedService[];
  lines: readonly LoadLine[];
  error?: string;
  onChange: (lines: readonly LoadLine[]) => void;
}

/** What is done with a load, and how much of it there is. */
export function LoadLines({ services, lines, error, onChange }: LoadLinesProps) {
  const setLine = (index: number, patch: Partial<LoadLine>) =>
    onChange(lines.map((line, at) => (at === index ? { ...line, ...patch } : line)));
  return (
    <>
      {lines.map((line, index) => {
        const service = services.find(({ id: key }) => key === line.serviceId);
        const isLittle = service && readAmount(line.quantity) < service.minimumQuantity;
        const least = isLittle ? leastText(service) : undefined;
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a service may stand twice, and nothing but its place tells them apart
          <View key={index} style={styles.line}>
            <View style={styles.service}>
              <AdaptiveOptionSelector
                label="Service"
                placeholder="Choose a service"
                options={services.map(({ id: key, name, unitPrice, pricingUnit }) => ({
                  key,
                  label: `${name} · ${formatPeso(unitPrice)} / ${pricingUnit}`,
                }))}
                selectedKey={line.serviceId}
                onSelect={(serviceId) => setLine(index, { serviceId, unitPrice: undefined })}
                error={line.serviceId ? undefined : error}
              />
            </View>
            <View style={styles.quantity}>
              <TextField
                label="Quantity"
                inputMode="decimal"
                selectTextOnFocus
                right={<AppText muted>{service?.pricingUnit ?? ''}</AppText>}
                value={line.quantity}
                onChangeText={(quantity) => setLine(index, { quantity })}
                error={line.serviceId && !(readAmount(line.quantity) > 0) ? error : undefined}
              />
            </View>
            {lines.length > 1 ? (
              <KitIconButton
                aria-label="Remove this service"
                icon={<X size={20} color={colors.textMuted} />}
                onPress={() => onChange(lines.filter((_, at) => at !== index))}
              />
            ) : null}
            {least ? (
              <AppText muted variant="caption" style={styles.least}>
                {least}
              </AppText>
            ) : null}
          </View>
        );
      })}
      <KitButton
        compact
        tone="quiet"
        label="Add another service"
        onPress={() => onChange([...lines, NEW_LINE])}
      />
    </>
  );
}

/** What goes before the others, and costs more. */
export function RushRow({
  load,
  ...row
}: { load: readonly LoadPart[] } & Pick<CheckRowProps, 'checked' | 'onChange'>) {
  const rush = Math.max(0, ...load.map(({ service }) => service.rushSurchargePercent));
  return <CheckRow label={rush > 0 ? fillText('Rush +{percent}%', { percent: rush }) : 'Rush'} {...row} />;
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', gap: spacing.sm },
  service: { flexGrow: 3, flexBasis: 280 },
  quantity: { flexGrow: 1, flexBasis: 130 },
  least: { flexBasis: '100%' },
});
