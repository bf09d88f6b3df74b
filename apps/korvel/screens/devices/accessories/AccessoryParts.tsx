import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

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

interface ToggleRowProps {
  label: string;
  hint?: string;
  value: boolean;
  onToggle: () => void;
}

export function ToggleRow({ label, hint, value, onToggle }: ToggleRowProps) {
  return (
    <Tappable role="switch" aria-checked={value} onPress={onToggle} style={styles.toggle}>
      <View style={atoms.fill}>
        <AppText style={atoms.semibold}>{label}</AppText>
        {hint ? (
          <AppText muted variant="caption">
            {hint}
          </AppText>
        ) : null}
      </View>
      <AppText style={[styles.state, value && styles.stateOn]}>{value ? 'ON' : 'OFF'}</AppText>
    </Tappable>
  );
}

interface ChoiceRowProps<Key extends string> {
  label: string;
  hint?: string;
  options: ReadonlyArray<{ key: Key; label: string }>;
  chosen: Key;
  onChoose: (key: Key) => void;
}

/** A few values side by side. */
export function ChoiceRow<Key extends string>({
  label,
  hint,
  options,
  chosen,
  onChoose,
}: ChoiceRowProps<Key>) {
  return (
    <View style={styles.choice}>
      <AppText style={atoms.semibold}>{label}</AppText>
      {hint ? (
        <AppText muted variant="caption">
          {hint}
        </AppText>
      ) : null}
      <View role="radiogroup" style={styles.options}>
        {options.map((option) => {
          const isChosen = option.key === chosen;
          return (
            <Tappable
              key={option.key}
              role="radio"
              aria-checked={isChosen}
              onPress={() => onChoose(option.key)}
              style={[styles.option, isChosen && styles.optionChosen]}
            >
              <AppText style={[atoms.semibold, isChosen && atoms.onBrand]}>{option.label}</AppText>
            </Tappable>
          );
        })}
      </View>
    </View>
  );
}

/** What a press came to. */
export function Outcome({ text, isGood }: { text: string; isGood: boolean }): ReactNode {
  if (!text) return null;
  return (
    <AppText aria-live="polite" style={[styles.outcome, isGood ? styles.outcomeGood : styles.outcomeBad]}>
      {text}
    </AppText>
  );
}

const styles = StyleSheet.create({
  device: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  dot: { width: 8, height: 8, borderRadius: 4 },
  mark: { width: 18, fontWeight: fontWeight.bold },
  good: { color: colors.success },
  toggle: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, minHeight: 48 },
  state: {
    minWidth: 52,
    paddingVertical: 6,
    borderRadius: radii.pill,
    textAlign: 'center',
    fontWeight: fontWeight.bold,
    color: colors.textMuted,
    backgroundColor: colors.neutralSoft,
    overflow: 'hidden',
  },
  stateOn: { color: colors.textOnBrand, backgroundColor: colors.brand },
  choice: { gap: 4 },
  options: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm, marginTop: spacing.xs },
  option: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: spacing.lg,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
  },
  optionChosen: { backgroundColor: colors.brand, borderColor: colors.brand },
  outcome: { padding: spacing.md, borderRadius: radii.md, overflow: 'hidden' },
  outcomeGood: { color: colors.brandDark, backgroundColor: colors.accentSofter },
  outcomeBad: { color: colors.danger, backgroundColor: colors.dangerSoft },
});
