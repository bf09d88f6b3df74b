import LogIn from 'lucide-react-native/icons/log-in';
import { StyleSheet, View } from 'react-native';
import { RemovalButton } from '@/apps/korvel/components/forms/RemovalButton';
import { type GymMember, isOver, REFUSALS } from '@/apps/korvel/services/fitness/fitnessEntitlements';
import { updateFitnessEntitlement } from '@/apps/korvel/services/fitness/gymDoor';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { MemberFace } from './MemberFace';
import { cameText, chipOf, daysLeftText, KINDS, untilText } from './memberWords';
import type { DoorActs } from './useDoorActs';

/** Who stands at the door: may they come in, how often still, until when. Read from a step away. */
export function MemberCard({ member, acts }: { member: GymMember; acts: DoorActs }) {
  const { id, businessId, branchId, customerName, planName, kind, refusal, cameAt, status, soldAs, saleId } =
    member;
  const remainingUses = refusal === 'cancelled' ? undefined : member.remainingUses;
  const isIn = cameAt !== undefined;
  const look = isIn || !refusal ? GOOD : BAD;
  const next = acts.nextOf(member);
  const isBusy = acts.busy === member.id;
  const isNextEntry = !refusal && !isIn;
  const mayChange = !soldAs && !isOver(member);
  return (
    <View style={[styles.card, { borderTopColor: look.ink }]}>
      <View style={[styles.head, { backgroundColor: look.soft }]}>
        <MemberFace member={member} />
        <View style={atoms.fill}>
          <AppText role="status" style={[styles.state, { color: look.ink }]}>
            {isIn ? cameText(cameAt) : chipOf(member).label}
          </AppText>
          <AppText role="heading" translate={false} numberOfLines={2} style={styles.name}>
            {customerName}
          </AppText>
          <View style={atoms.wrap}>
            <AppText translate={false} style={atoms.bold}>
              {planName}
            </AppText>
            <AppText>{KINDS[kind]}</AppText>
          </View>
        </View>
      </View>
      <View style={styles.body}>
        {refusal && !isIn ? <AppText style={styles.why}>{REFUSALS[refusal]}</AppText> : null}
        <View style={styles.figures}>
          {remainingUses === undefined ? null : (
            <View>
              <AppText translate={false} style={[styles.uses, remainingUses < 0 && atoms.danger]}>
                {String(remainingUses)}
              </AppText>
              <AppText muted style={atoms.bold}>
                uses left
              </AppText>
            </View>
          )}
          <View style={remainingUses === undefined ? undefined : styles.right}>
            <AppText style={[styles.until, remainingUses !== undefined && styles.toTheRight]}>
              {untilText(member)}
            </AppText>
            <AppText muted style={atoms.semibold}>
              {daysLeftText(member) ?? ' '}
            </AppText>
          </View>
        </View>
        <KitButton
          label={next.label}
          tone={isIn && !refusal ? 'secondary' : 'primary'}
          icon={isNextEntry ? <LogIn size={22} color={colors.textOnBrand} /> : undefined}
          busy={isBusy && !refusal}
          onPress={next.press}
          style={styles.main}
        />
        <View style={atoms.wrap}>
          {refusal && refusal !== 'not_started' ? (
            <KitButton
              label="Let in"
              tone="secondary"
              busy={isBusy}
              onPress={() => acts.enterAllTheSame(member)}
              style={styles.act}
            />
          ) : null}
          {mayChange ? (
            <KitButton label="Renew" tone="quiet" onPress={() => acts.renew(member)} style={styles.act} />
          ) : null}
          {mayChange && status === 'active' ? (
            <KitButton
              label="Freeze"
              tone="quiet"
              onPress={() => acts.turn(member, 'freeze')}
              style={styles.act}
            />
          ) : null}
        </View>
        {mayChange && !saleId ? (
          <RemovalButton
            label="Take back"
            title={fillText('Take back what {name} was given?', { name: customerName })}
            message="They can no longer get in with it."
            failedTitle="Not changed"
            remove={() =>
              updateFitnessEntitlement({ businessId, branchId, entitlementId: id, action: 'take_back' })
            }
          />
        ) : null}
      </View>
    </View>
  );
}

const GOOD = { ink: '#0B7A55', soft: '#DFF6E9' };
const BAD = { ink: '#B71C1C', soft: '#FDECEC' };

const styles = StyleSheet.create({
  card: { ...cardSurface, overflow: 'hidden', borderRadius: radii.xl, borderTopWidth: 8 },
  head: { flexDirection: 'row', alignItems: 'center', gap: spacing.lg, padding: spacing.lg },
  state: { fontSize: 16, lineHeight: 22, fontWeight: fontWeight.bold },
  name: { fontSize: 26, lineHeight: 32, fontWeight: fontWeight.bold },
  body: { gap: spacing.md, padding: spacing.lg },
  why: { fontSize: 16, lineHeight: 22, color: BAD.ink, fontWeight: fontWeight.bold },
  figures: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'flex-end', gap: spacing.md },
  uses: { fontSize: 40, lineHeight: 44, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  right: { flexShrink: 1, alignItems: 'flex-end' },
  toTheRight: { textAlign: 'right' },
  until: { fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold },
  main: { minHeight: 56 },
  // As wide as its words: three of them need more than a small phone has, in Filipino.
  act: { flexGrow: 1, paddingHorizontal: spacing.md },
});
