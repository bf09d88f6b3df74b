import CircleCheck from 'lucide-react-native/icons/circle-check';
import CloudUpload from 'lucide-react-native/icons/cloud-upload';
import FileDown from 'lucide-react-native/icons/file-down';
import KeyRound from 'lucide-react-native/icons/key-round';
import ShieldAlert from 'lucide-react-native/icons/shield-alert';
import { StyleSheet, View } from 'react-native';
import {
  BackupProgressPanel,
  type BackupProgressPanelProps,
} from '@/apps/korvel/components/settings/backup/BackupProgressPanel';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import type { BackupAct, Safety } from './safety';

const ACTS: Readonly<Record<BackupAct, string>> = {
  connect: 'Connect Google Drive',
  backup: 'Back Up Now',
  file: 'Save a backup file',
  login: 'Add an email and password',
};

const ICONS = { connect: CloudUpload, backup: CloudUpload, file: FileDown, login: KeyRound } satisfies Record<
  BackupAct,
  unknown
>;

export interface StatusCardProps {
  safety: Safety;
  /** Takes the place of the button. */
  progress?: BackupProgressPanelProps;
  busy: boolean;
  onAct: (act: BackupAct) => void;
}

export function StatusCard({ safety, progress, busy, onAct }: StatusCardProps) {
  const { isSafe, title, text, act } = safety;
  const [ink, soft] = isSafe ? ['#0B7A43', '#E8FBEF'] : ['#9A5200', '#FBF0E2'];
  const Mark = isSafe ? CircleCheck : ShieldAlert;
  const Icon = ICONS[act];
  return (
    <View style={[styles.card, { borderColor: isSafe ? '#B9E8CD' : '#F0D3A8' }]}>
      <View style={atoms.lineMd}>
        <View aria-hidden style={[styles.mark, { backgroundColor: soft }]}>
          <Mark size={28} color={ink} />
        </View>
        <AppText role="heading" style={styles.title}>
          {title}
        </AppText>
      </View>
      <AppText muted>{text}</AppText>
      {progress ? (
        <BackupProgressPanel {...progress} />
      ) : (
        <KitButton
          label={ACTS[act]}
          icon={<Icon size={20} color={colors.textOnBrand} />}
          busy={busy}
          onPress={() => onAct(act)}
          style={styles.button}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...cardSurface, gap: spacing.md, padding: spacing.lg, borderRadius: radii.xl, borderWidth: 1 },
  mark: { width: 56, height: 56, alignItems: 'center', justifyContent: 'center', borderRadius: radii.lg },
  title: {
    flex: 1,
    minWidth: 0,
    fontSize: 20,
    lineHeight: 26,
    fontWeight: fontWeight.bold,
    color: colors.text,
  },
  button: { minHeight: 48 },
});
