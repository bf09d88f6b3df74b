import { StyleSheet, View } from 'react-native';
import type { ProgramKind } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { CustomerValueProgram } from '@/apps/korvel/services/customers/valuePrograms';
import { atoms } from '@/ui/atoms';
import { outlineIcon } from '@/ui/icons/outlineIcon';
import { CardText, DARK, GOLD, LATE } from './CardText';

export interface PremiumCardProgram extends CustomerValueProgram {
  /** Stamps for the reward; 10 when absent. */
  targetCount?: number;
  /** "Dec 2026" */
  joinedLabel?: string;
  expiresLabel?: string;
}

const ICONS = {
  points: outlineIcon(1.8, [
    'M4 11v9h16v-9',
    'M3 7h18v4H3z',
    'M12 7v13',
    'M12 7C9 7 7 5.500 8 4s3.500 0 4 3c.5-3 3-4.500 4-3s-1 3-4 3',
  ]),
  punch: outlineIcon(1.8, [
    'M5 21h14',
    'M5 17h14v-2.500c0-1.500-1-2-2.500-2H14c0-3 1.500-4 1.500-6a3.500 3.500 0 0 0-7 0c0 2 1.500 3 1.500 6H7.500C6 12.500 5 13 5 14.500z',
  ]),
  membership: outlineIcon(1.8, [
    'M13 8a4 4 0 1 1-8 0 4 4 0 0 1 8 0',
    'M2 20c0-4 3-6 7-6 1.500 0 2.700.3 3.700.8',
    'M20.500 15.500a2.500 2.500 0 1 1-5 0 2.500 2.500 0 0 1 5 0',
    'M16.500 17.800 16 21.500l2-1 2 1-.5-3.700',
  ]),
} as const;

export function ProgramMedallionIcon({ kind, size = 24 }: { kind: ProgramKind; size?: number }) {
  const Icon = ICONS[kind];
  return (
    <View aria-hidden style={[styles.medallion, { width: size, height: size, borderRadius: size / 2 }]}>
      <Icon color={GOLD} size={(size * 2) / 3} />
    </View>
  );
}

const TITLES = { points: 'LOYALTY POINTS', punch: 'PUNCH CARD', membership: 'MEMBERSHIP' } as const;
const MOST_STAMPS = 20;

function Stamps({ collected, target, isSmall }: { collected: number; target: number; isSmall: boolean }) {
  const drawn = Math.min(MOST_STAMPS, Math.max(2, target));
  const size = drawn > 10 ? (isSmall ? 11 : 14) : isSmall ? 15 : 19;
  // Two rows are read at a glance.
  const maxWidth = Math.ceil(drawn / 2) * (size + 3);
  return (
    <View style={[styles.stamps, { maxWidth }]}>
      {Array.from({ length: drawn }, (_, index) => index + 1).map((number) => (
        <View
          key={number}
          style={[styles.stamp, { width: size, height: size }, number <= collected && styles.stamped]}
        >
          <CardText
            says={number <= collected ? '✓' : String(number)}
            style={[styles.digit, number <= collected && styles.tick]}
          />
        </View>
      ))}
    </View>
  );
}

const STATES: Readonly<Record<string, readonly [string, string]>> = {
  expired: ['EXPIRED', LATE],
  active: ['ACTIVE MEMBER', '#14532D'],
  pending_payment: ['PAYMENT PENDING', '#7C2D12'],
};

export interface CardSectionProps {
  program: PremiumCardProgram;
  /** The customer's points, for a program without a value of its own. */
  points: number;
  isAlone: boolean;
  isNarrow: boolean;
}

/** One of the cards that a customer's card stands for. */
export function CardSection({ program, points, isAlone, isNarrow }: CardSectionProps) {
  const { kind, currentValue, targetCount = 10, joinedLabel, expiresLabel, status = '' } = program;
  const head = (detail?: string, color?: string) => (
    <View style={styles.head}>
      <ProgramMedallionIcon kind={kind} />
      <View style={atoms.fill}>
        <CardText says={TITLES[kind]} />
        {detail ? <CardText says={detail} style={color ? { color } : undefined} /> : null}
      </View>
    </View>
  );
  if (kind === 'punch') {
    const collected = currentValue ?? 0;
    return (
      <View style={styles.section}>
        {head(`${collected}/${targetCount} STAMPS`)}
        <Stamps collected={collected} target={targetCount} isSmall={isNarrow} />
      </View>
    );
  }
  if (kind === 'points') {
    const value = Math.max(0, currentValue ?? points).toLocaleString('en-PH');
    return (
      <View style={styles.section}>
        {head('AVAILABLE POINTS')}
        <CardText says={value} style={[styles.value, isAlone && styles.largeValue]} />
      </View>
    );
  }
  const [state, color] = STATES[status] ?? ['MEMBER', DARK];
  return (
    <View style={styles.section}>
      {head(state, color)}
      <CardText says={joinedLabel ? `SINCE ${joinedLabel.toUpperCase()}` : 'MEMBER BENEFITS'} />
      <CardText says={expiresLabel ? `VALID THRU ${expiresLabel.toUpperCase()}` : 'EXPIRY REQUIRED'} />
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: 1 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  medallion: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderColor: GOLD,
    backgroundColor: DARK,
  },
  value: { fontSize: 19, lineHeight: 23, letterSpacing: 0 },
  largeValue: { fontSize: 25, lineHeight: 29 },
  stamps: { flexDirection: 'row', flexWrap: 'wrap', gap: 3, paddingVertical: 2 },
  stamp: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 99,
    borderWidth: 1,
    borderColor: DARK,
    backgroundColor: 'rgba(255,253,243,0.5)',
  },
  stamped: { backgroundColor: DARK },
  digit: { fontSize: 7, lineHeight: 9, letterSpacing: 0 },
  tick: { color: GOLD, fontSize: 9, lineHeight: 11 },
});
