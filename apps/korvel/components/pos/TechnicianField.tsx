import { StyleSheet, View } from 'react-native';
import { NumberField } from '@/apps/korvel/components/pos/checkout/NumberField';
import { PanelSection } from '@/apps/korvel/components/pos/PanelSection';
import type { CartLine, TechnicianAssignment } from '@/apps/korvel/offline/pos/records';
import { readAmount } from '@/apps/korvel/services/pos/cashTender';
import { toggleTechnician, withCommission } from '@/apps/korvel/services/pos/technicians';
import { fillText } from '@/platform/filledText';
import { AppText } from '@/ui/AppText';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

export interface Technician {
  id: string;
  fullName: string;
}

interface TechnicianFieldProps {
  line: CartLine;
  staff: readonly Technician[];
  onChange: (assigned: TechnicianAssignment[]) => void;
}

/** Who does the service, and is paid for it. */
export function TechnicianField({ line, staff, onChange }: TechnicianFieldProps) {
  const assigned = line.technicianAssignments ?? [];
  return (
    <PanelSection title="Technician">
      <View style={styles.staff}>
        {staff.map((person) => {
          const isChosen = assigned.some(({ employeeId }) => employeeId === person.id);
          return (
            <Tappable
              key={person.id}
              {...markChosen(isChosen)}
              onPress={() => onChange(toggleTechnician(assigned, person))}
              style={[styles.person, isChosen && styles.chosen]}
            >
              <AppText translate={false} style={styles.name}>
                {person.fullName}
              </AppText>
            </Tappable>
          );
        })}
      </View>
      {assigned.map(({ employeeId, employeeName, commissionAmount }) => (
        <NumberField
          key={employeeId}
          label={fillText('Commission of {name}', { name: employeeName })}
          placeholder="As set up"
          value={commissionAmount}
          read={readAmount}
          onChange={(amount) => onChange(withCommission(assigned, employeeId, amount || undefined))}
        />
      ))}
    </PanelSection>
  );
}

const styles = StyleSheet.create({
  staff: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  person: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: spacing.lg,
    borderRadius: radii.pill,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  chosen: { borderColor: colors.brand, backgroundColor: colors.accentSoft },
  name: { fontWeight: fontWeight.semibold },
});
