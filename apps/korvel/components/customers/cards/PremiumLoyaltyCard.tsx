import { useEffect, useRef, useState } from 'react';
import { Animated, Easing, Image, StyleSheet, View } from 'react-native';
import { QrCode } from '@/apps/korvel/components/customers/QrCode';
import {
  getCustomerValueCardBadge,
  getVisibleCustomerValuePrograms,
} from '@/apps/korvel/services/customers/valuePrograms';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { spring, timing } from '@/ui/animate';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { fontWeight } from '@/ui/tokens';
import { CardGold } from './CardGold';
import type { PremiumCardProgram } from './CardSection';
import { CardSection } from './CardSection';
import { CardText, CREAM, DARK, LATE } from './CardText';

/** What a customer owes and may still owe, in pesos. */
export interface PremiumCardCredit {
  availableCredit: number;
  balance: number;
  overdue: boolean;
}

export interface PremiumLoyaltyCardProps {
  vertical: Edition;
  businessName: string;
  customerName: string;
  cardNumber: string;
  points?: number;
  /** Absent: the shop's letter stands in its place. */
  qrValue?: string;
  kind?: 'loyalty' | 'membership';
  statusLabel?: string;
  expiresLabel?: string;
  programs?: readonly PremiumCardProgram[];
  credit?: PremiumCardCredit;
}

const WIDEST = 520;
const count = (value: number) => Math.max(0, Math.round(value)).toLocaleString('en-PH');

/**
 * Answers the size of the QR code on a card of this width: a scanner reads it from an arm's length, and the
 * name has room.
 */
function qrSize(width: number, hasPrograms: boolean): number {
  const sizes = hasPrograms ? [100, 112, 124, 136] : [76, 88, 104, 104];
  const steps = hasPrograms ? [360, 430, WIDEST] : [340, 430, WIDEST];
  return sizes[steps.filter((step) => width >= step).length] ?? 104;
}

function titleOf(rows: readonly PremiumCardProgram[], isBack: boolean, kind: 'loyalty' | 'membership') {
  if (rows.length === 0) return kind === 'membership' ? 'PREMIUM MEMBERSHIP' : 'PREMIUM LOYALTY';
  if (isBack) return 'PUNCH REWARDS';
  const isPair = rows.length === 2 && rows.every((row) => row.kind !== 'punch');
  return isPair ? 'POINTS + MEMBERSHIP' : 'PREMIUM VALUE CARD';
}

/**
 * The card that a customer holds in the hand: the same on the counter's screen, in a message and on paper.
 */
export function PremiumLoyaltyCard(props: PremiumLoyaltyCardProps) {
  const { vertical, businessName, customerName, cardNumber, points = 0, qrValue, credit } = props;
  const { kind = 'loyalty', statusLabel = 'ACTIVE', expiresLabel, programs } = props;
  const [width, setWidth] = useState(360);
  const [shown, setShown] = useState({ cardNumber, isBack: false });
  const [scale] = useState(() => new Animated.Value(1));
  const isFlipping = useRef(false);
  useEffect(() => {
    // Another customer's card lies with its front up.
    if (cardNumber) scale.setValue(1);
  }, [cardNumber, scale]);

  const visible = getVisibleCustomerValuePrograms(programs);
  const front = visible.filter((row) => row.kind !== 'punch');
  const isFlippable = front.length > 0 && front.length < visible.length;
  const isBack = isFlippable && shown.isBack && shown.cardNumber === cardNumber;
  const rows = !isFlippable ? visible : isBack ? visible.filter((row) => row.kind === 'punch') : front;
  const hasPrograms = rows.length > 0;
  const title = titleOf(rows, isBack, kind);
  const isCompact = width < WIDEST;
  const isNarrow = width < 360;
  const side = isBack ? 'BACK - TAP TO FLIP' : 'FRONT - TAP TO FLIP';
  const pill = isFlippable ? side : hasPrograms ? getCustomerValueCardBadge(visible) : statusLabel;
  const size = qrSize(width, hasPrograms);

  function flipCard() {
    if (!isFlippable || isFlipping.current) return;
    isFlipping.current = true;
    timing(scale, { toValue: 0.02, duration: 150, easing: Easing.in(Easing.quad) }).start(() => {
      setShown({ cardNumber, isBack: !isBack });
      spring(scale, { toValue: 1, damping: 16, stiffness: 210, mass: 0.6 }).start(() => {
        isFlipping.current = false;
      });
    });
  }

  const name = `${vertical.name} ${title.toLowerCase().replace(/ card$/, '')} card for ${customerName}`;
  const owes = credit && credit.balance > 0;
  const face = (
    <Animated.View
      role={isFlippable ? undefined : 'img'}
      aria-label={isFlippable ? undefined : name}
      onLayout={({ nativeEvent: { layout } }) => {
        // The flip squeezes what is drawn and not its layout.
        if (Math.abs(layout.width - width) > 1) setWidth(layout.width);
      }}
      style={[styles.card, { transform: [{ scaleX: scale }] }]}
    >
      <CardGold />
      <View style={[styles.content, isCompact && styles.compact, isNarrow && styles.narrow]}>
        <View style={styles.top}>
          <Image source={vertical.logo} style={[styles.logo, isNarrow && styles.smallLogo]} />
          <View style={atoms.fill}>
            <CardText says={vertical.name} style={styles.brand} />
            <CardText says={title} style={styles.title} />
          </View>
          <View style={[styles.pill, { maxWidth: isFlippable ? 150 : isCompact ? 112 : 132 }]}>
            <View style={styles.dot} />
            <CardText says={pill} style={styles.pillText} />
          </View>
        </View>
        <View style={styles.columns}>
          <View style={styles.left}>
            <View>
              <CardText says={businessName} style={styles.business} />
              <CardText says="CARDHOLDER" />
              <CardText says={customerName} style={[styles.holder, !isCompact && styles.largeHolder]} />
            </View>
            {hasPrograms ? (
              <View style={styles.sections}>
                {rows.map((row, index) => (
                  <View key={row.kind} style={[atoms.fill, index > 0 && styles.apart]}>
                    <CardSection
                      program={row}
                      points={points}
                      isAlone={rows.length === 1}
                      isNarrow={isCompact}
                    />
                  </View>
                ))}
              </View>
            ) : (
              <View>
                <CardText
                  says={
                    kind === 'loyalty'
                      ? 'AVAILABLE POINTS'
                      : expiresLabel
                        ? `VALID UNTIL ${expiresLabel}`
                        : 'MEMBER BENEFITS'
                  }
                />
                <CardText
                  says={kind === 'loyalty' ? points.toLocaleString('en-PH') : statusLabel}
                  style={styles.value}
                />
              </View>
            )}
            <View style={styles.footer}>
              <View style={atoms.fill}>
                <CardText says="MEMBER ID" />
                <CardText says={cardNumber} style={styles.number} />
              </View>
              {credit ? (
                <View style={[styles.credit, credit.overdue && styles.late]}>
                  <CardText says={credit.overdue ? 'UTANG OVERDUE' : 'AVAILABLE CREDIT'} />
                  <CardText says={`₱${count(credit.availableCredit)}`} style={styles.number} />
                  {owes ? (
                    <CardText
                      says={`Utang ₱${count(credit.balance)}`}
                      style={credit.overdue && { color: LATE }}
                    />
                  ) : null}
                </View>
              ) : null}
            </View>
          </View>
          <View style={styles.right}>
            <View style={styles.frame}>
              {qrValue ? (
                <QrCode value={qrValue} size={size} name="QR" isBare color={DARK} />
              ) : (
                <View style={[styles.monogram, { width: size, height: size }]}>
                  <CardText
                    says={businessName.trim().slice(0, 1).toUpperCase() || 'K'}
                    style={styles.letter}
                  />
                </View>
              )}
            </View>
            {hasPrograms && qrValue ? <CardText says="SCAN MEMBER PASS" /> : null}
          </View>
        </View>
      </View>
    </Animated.View>
  );
  if (!isFlippable) return face;
  return (
    <Tappable
      translate={false}
      aria-label={isBack ? 'Show points and membership side' : 'Show punch card side'}
      accessibilityHint="Flips this customer value card"
      onPress={flipCard}
      pressedStyle={null}
      style={styles.press}
    >
      {face}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  press: { width: '100%', maxWidth: WIDEST, alignSelf: 'center' },
  card: {
    width: '100%',
    maxWidth: WIDEST,
    aspectRatio: 1.586,
    alignSelf: 'center',
    borderRadius: 25,
    overflow: 'hidden',
  },
  content: { flex: 1, gap: 10, padding: 26 },
  compact: { gap: 6, paddingHorizontal: 18, paddingVertical: 15 },
  narrow: { gap: 4, paddingHorizontal: 15, paddingVertical: 13 },
  top: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  logo: { width: 38, height: 38, borderRadius: 9 },
  smallLogo: { width: 32, height: 32 },
  brand: { fontSize: 14, lineHeight: 17, fontWeight: fontWeight.bold },
  title: { fontSize: 9, lineHeight: 12, letterSpacing: 0.8, fontWeight: fontWeight.bold },
  pill: {
    flexShrink: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 9,
    paddingVertical: 5,
    borderRadius: 99,
    backgroundColor: DARK,
  },
  dot: { width: 5, height: 5, borderRadius: 3, backgroundColor: '#86EFAC' },
  pillText: { flexShrink: 1, color: CREAM, fontSize: 8, lineHeight: 11, fontWeight: fontWeight.bold },
  columns: { flex: 1, minHeight: 0, flexDirection: 'row', gap: 10 },
  left: { flex: 1, minWidth: 0, justifyContent: 'space-between' },
  right: { alignItems: 'center', justifyContent: 'flex-end', gap: 2 },
  business: { fontSize: 11, lineHeight: 14, fontWeight: fontWeight.bold },
  holder: { fontSize: 15, lineHeight: 19, fontWeight: fontWeight.bold },
  largeHolder: { fontSize: 20, lineHeight: 25 },
  sections: { flexDirection: 'row' },
  apart: { marginLeft: 7, paddingLeft: 7, borderLeftWidth: 1, borderLeftColor: 'rgba(46,29,0,0.35)' },
  value: { fontSize: 26, lineHeight: 32, fontWeight: fontWeight.bold },
  footer: { flexDirection: 'row', alignItems: 'flex-end', gap: 6 },
  number: { fontSize: 9.5, lineHeight: 12, fontWeight: fontWeight.bold },
  credit: {
    maxWidth: '48%',
    paddingHorizontal: 6,
    paddingVertical: 3,
    borderRadius: 7,
    backgroundColor: 'rgba(255,253,243,0.6)',
  },
  late: { backgroundColor: '#FEE2E2' },
  frame: {
    padding: 7,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: DARK,
    backgroundColor: CREAM,
  },
  monogram: { alignItems: 'center', justifyContent: 'center' },
  letter: { fontSize: 54, lineHeight: 66, fontWeight: fontWeight.bold },
});
