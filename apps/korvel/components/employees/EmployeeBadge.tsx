import type { ReactNode } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import { ROLE_LABELS } from '@/apps/korvel/services/shell/roleLabels';
import { AppText } from '@/ui/AppText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, spacing } from '@/ui/tokens';

const COLOURS = ['#0D9488', '#B45309', '#7C3AED', '#2563EB', '#DC2626', '#0E7490'];

/** The same person has the same colour everywhere. */
function colourOf(name: string): string | undefined {
  let sum = 0;
  for (const letter of name) sum = (sum * 31 + letter.charCodeAt(0)) % 997;
  return COLOURS[sum % COLOURS.length];
}

function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/).filter(Boolean);
  const [first = '?'] = words;
  const last = words.at(-1);
  return (words.length > 1 && last ? first.charAt(0) + last.charAt(0) : first.slice(0, 2)).toUpperCase();
}

export interface EmployeeBadgeProps {
  employee: Face & Pick<Employee, 'role' | 'position' | 'employeeNumber'>;
  /** In place of the number and the position. */
  below?: ReactNode;
  children?: ReactNode;
}

interface Face {
  fullName: string;
  photoMetadata?: { path: string };
}

export interface EmployeeFaceProps {
  employee: Face;
  size?: number;
}

/** Their photo, or the letters that stand for it. */
export function EmployeeFace({ employee: { fullName, photoMetadata }, size = 38 }: EmployeeFaceProps) {
  const round = { width: size, height: size, borderRadius: size / 2 };
  if (photoMetadata?.path) {
    return <Image source={{ uri: photoMetadata.path }} resizeMode="cover" aria-hidden style={round} />;
  }
  return (
    <View aria-hidden style={[styles.mark, round, { backgroundColor: colourOf(fullName) }]}>
      <AppText translate={false} style={[styles.initials, { fontSize: size / 3 }]}>
        {initialsOf(fullName)}
      </AppText>
    </View>
  );
}

/** Who it is, as every list of staff shows them. */
export function EmployeeBadge({ employee, below, children }: EmployeeBadgeProps) {
  const say = useVisibleText();
  const { fullName, role, position, employeeNumber } = employee;
  return (
    <View style={styles.row}>
      <EmployeeFace employee={employee} />
      <View style={styles.words}>
        <AppText translate={false} numberOfLines={1} style={styles.name}>
          {fullName}
        </AppText>
        {below ?? (
          <AppText translate={false} muted variant="caption" numberOfLines={1}>
            {[employeeNumber, position || say(ROLE_LABELS[role])].filter(Boolean).join(' · ')}
          </AppText>
        )}
      </View>
      {children ? <View>{children}</View> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  mark: { alignItems: 'center', justifyContent: 'center' },
  initials: { color: colors.textOnBrand, fontWeight: fontWeight.bold },
  words: { flex: 1, minWidth: 0 },
  name: { fontWeight: fontWeight.semibold },
});
