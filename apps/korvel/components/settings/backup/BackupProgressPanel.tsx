/*
 * Shows how far a backup is, as a sentence, a number and a bar. All three come straight from
 * props, so the panel moves only when its parent passes new ones.
 */
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, radii } from '@/ui/tokens';

export interface BackupProgressPanelProps {
  message: string;
  /**
   * Expected from 0 to 100 and not rounded or limited here: 40 gives the text '40%' and fills 40%
   * of the track.
   */
  percent: number;
}

export const BackupProgressPanel = ({ message, percent }: BackupProgressPanelProps) => (
  <View role="progressbar" aria-valuemin={0} aria-valuemax={100} aria-valuenow={percent} style={atoms.gapSm}>
    <View style={atoms.lineMd}>
      <AppText aria-live="polite" style={[atoms.fill, atoms.semibold]}>
        {message}
      </AppText>
      <AppText translate={false} style={[atoms.semibold, styles.percent]}>{`${percent}%`}</AppText>
    </View>
    <View style={styles.track}>
      <View style={[styles.done, { width: `${percent}%` }]} />
    </View>
  </View>
);

const styles = StyleSheet.create({
  percent: { fontVariant: ['tabular-nums'] },
  track: { height: 8, borderRadius: radii.pill, backgroundColor: colors.accentSoft, overflow: 'hidden' },
  done: { height: 8, borderRadius: radii.pill, backgroundColor: colors.brand },
});
