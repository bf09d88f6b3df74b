import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { framedPart } from '@/ui/cardSurface';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors, fontWeight } from '@/ui/tokens';

type DeviceStatus = 'connected' | 'disconnected' | 'unknown';

const statuses: Readonly<Record<DeviceStatus, { label: string; color: string }>> = {
  connected: { label: 'Connected', color: colors.brand },
  disconnected: { label: 'Disconnected', color: colors.danger },
  unknown: { label: 'Unknown', color: colors.textMuted },
};

export function DeviceRow({ name, model, status }: { name: string; model: string; status: DeviceStatus }) {
  const { label, color } = statuses[status];
  return (
    <View style={styles.device}>
      <View style={atoms.fill}>
        <AppText style={atoms.semibold}>{name}</AppText>
        <AppText muted variant="caption">
          {model}
        </AppText>
      </View>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <AppText variant="caption" style={{ color }}>
        {label}
      </AppText>
    </View>
  );
}

export function InfoCard({ title, lines }: { title: string; lines: readonly string[] }) {
  return (
    <KitSectionCard title={title}>
      <View style={atoms.gapSm}>
        {lines.map((line) => (
          <View key={line} style={atoms.row}>
            <AppText muted aria-hidden>
              •
            </AppText>
            <AppText muted style={atoms.fill}>
              {line}
            </AppText>
          </View>
        ))}
      </View>
    </KitSectionCard>
  );
}

export interface ChecklistItem {
  ok: boolean;
  text: string;
  passLabel?: string;
  failLabel?: string;
}

export function ConnectionChecklist({ title, items }: { title: string; items: readonly ChecklistItem[] }) {
  return (
    <KitSectionCard title={title}>
      <View style={atoms.gapSm}>
        {items.map(({ ok, text, passLabel = 'Success', failLabel = 'Needs check' }) => (
          <View key={text} style={atoms.row}>
            <AppText aria-hidden style={[styles.mark, ok ? styles.good : atoms.muted]}>
              {ok ? '✓' : '!'}
            </AppText>
            <View style={atoms.fill}>
              <AppText>{text}</AppText>
              <AppText variant="caption" style={ok ? styles.good : atoms.muted}>
                {ok ? passLabel : failLabel}
              </AppText>
            </View>
          </View>
        ))}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  device: {
    flexDirection: 'row',
    alignItems: 'center',
    ...framedPart,
    backgroundColor: colors.surface,
  },
  dot: { width: 8, height: 8, borderRadius: 4 },
  mark: { width: 18, fontWeight: fontWeight.bold },
  good: { color: colors.success },
});
