import Camera from 'lucide-react-native/icons/camera';
import { useRef, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { ScanButton } from '@/apps/korvel/components/devices/ScanButton';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import type { AttendanceDay, ClockAction } from '@/apps/korvel/offline/attendance/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { attendanceService } from '@/apps/korvel/services/attendance/attendanceService';
import { fillText } from '@/platform/values/filledText';
import { atoms } from '@/ui/atoms';
import { InlineSelect } from '@/ui/forms/InlineSelect';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/** A scan clocks in, and out the next time; a break is chosen first. */
const WAYS = [
  { key: 'automatic', label: 'Clock In / Out' },
  { key: 'break_started', label: 'Start Break' },
  { key: 'break_ended', label: 'End Break' },
] as const;
type Way = (typeof WAYS)[number]['key'];

export interface ScanCardProps {
  branch: BranchScope;
  onClocked: (day: AttendanceDay, action: ClockAction) => void;
}

/** Clocks whoever holds their ID to the camera or a scanner, or types what stands on it. */
export function ScanCard({ branch, onClocked }: ScanCardProps) {
  const say = useVisibleText();
  const [code, setCode] = useState('');
  const field = useRef<TextInput>(null);
  const [way, setWay] = useState<Way>('automatic');
  const { action: running, act } = useAction<'scan'>(sayFailure('Attendance scan not saved'));

  const scan = (text: string) =>
    act('scan', async () => {
      if (!text.trim()) return field.current?.focus();
      const day = await attendanceService.clockWithId(branch, text, way === 'automatic' ? undefined : way);
      const last = day.history.filter(({ action }) => action !== 'edited').at(-1)?.action as ClockAction;
      setCode('');
      // The next one comes to work or goes home.
      setWay('automatic');
      onClocked(day, last);
    });

  return (
    <KitSectionCard title="With an employee ID">
      <View style={atoms.wrap}>
        <View style={styles.field}>
          <TextField
            ref={field}
            aria-label="Employee ID"
            placeholder="Scan or type the ID"
            value={code}
            onChangeText={setCode}
            onSubmitEditing={() => scan(code)}
            autoCapitalize="characters"
            autoCorrect={false}
          />
        </View>
        <KitButton label="OK" busy={running !== null} onPress={() => scan(code)} />
        <View style={styles.more}>
          <InlineSelect options={WAYS} selectedKey={way} onSelect={(key) => setWay(key as Way)} />
          <ScanButton
            label="Scan with the camera"
            icon={<Camera size={18} color={colors.textOnBrand} />}
            disabled={running !== null}
            scanner={{
              title: 'Scan employee ID',
              subtitle: fillText('Action: {action}', {
                action: say(WAYS.find(({ key }) => key === way)?.label ?? ''),
              }),
              hint: 'Place the employee QR or barcode inside the frame.',
            }}
            onCode={(text) => {
              setCode(text);
              void scan(text);
            }}
            style={styles.camera}
          />
        </View>
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  field: { flexGrow: 1, flexBasis: 180, minWidth: 0 },
  more: { flexDirection: 'row', flexWrap: 'wrap', flexGrow: 1, flexBasis: 300, gap: spacing.sm },
  camera: { flexGrow: 1, flexBasis: 220 },
});
