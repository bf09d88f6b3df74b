import { LinearGradient } from 'expo-linear-gradient';
import { type ReactNode, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { QrCode } from '@/apps/korvel/components/customers/QrCode';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { sampleClaims } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { RewardClaim, RewardProgram } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  CATALOGUES,
  CLAIM_HINT,
  CLAIM_STATES,
  CLAIM_USE,
  claimQrValue,
  costOf,
  NO_CLAIMS,
  REWARD_GLYPHS,
  reservedText,
  standOf,
  stayText,
  writtenOf,
} from '@/apps/korvel/services/customers/cardWords';
import {
  type CustomerCard,
  rewardProgramService,
} from '@/apps/korvel/services/customers/rewardProgramService';
import {
  canClaimCustomerProgramReward,
  getVisibleCustomerValuePrograms,
} from '@/apps/korvel/services/customers/valuePrograms';
import { fillText, type TextValues } from '@/platform/values/filledText';
import { wholeTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const say = (text: string, values: TextValues = {}) => fillText(text, values);

const stateOf = ({ status, expiresAt }: RewardClaim) =>
  status === 'pending' && Date.parse(expiresAt) <= Date.now() ? 'expired' : status;

export interface CustomerPagePreviewProps {
  branch: BranchScope;
  customerId: string;
  /** The customer's name as their page shows it, which is never the full one. */
  holder: string;
  cards: readonly CustomerCard[];
  face: ReactNode;
  onClose: () => void;
}

/** Shows what a practice shop's customer would see behind their code. Their cards are on this device alone, and so is their page. */
export function CustomerPagePreview(props: CustomerPagePreviewProps) {
  const { branch, customerId, holder, cards, face, onClose } = props;
  const { businessName, vertical } = useBusinessWorkspace();
  const [opened, setOpened] = useState<RewardClaim>();
  const { action, act } = useAction<string>(sayFailure('Reward not claimed'));
  const { value: claims = [] } = useLoaded({
    of: [branch, customerId],
    domains: ['loyalty'],
    load: () =>
      sampleClaims.find(branch, { where: 'customer = ?', params: [customerId], order: 'updated_at DESC' }),
  });
  const claim = (card: CustomerCard, itemId: string) =>
    act(itemId, async () => {
      setOpened(await rewardProgramService.redeemProgramRewardAtPos(card.id, itemId));
    });
  return (
    <KeyboardSafeFormModal
      visible
      title="What the customer sees"
      onClose={onClose}
      maxWidth={600}
      preferredHeight={900}
    >
      <View style={atoms.gapMd}>
        <LinearGradient
          colors={[vertical.band.to, vertical.band.from]}
          start={{ x: 0.3, y: 0 }}
          end={{ x: 1, y: 0.2 }}
          style={styles.head}
        >
          <Image source={vertical.logo} style={styles.logo} />
          <View style={atoms.fill}>
            <AppText translate={false} style={styles.business}>
              {businessName}
            </AppText>
            <AppText style={styles.holder}>{fillText('Card of {name}', { name: holder })}</AppText>
          </View>
        </LinearGradient>
        {face}
        <AppText muted variant="caption" style={atoms.centered}>
          Rewards are reserved when claimed and deducted after one verified staff scan.
        </AppText>
        {getVisibleCustomerValuePrograms(cards).map((card) => (
          <Catalogue
            key={card.id}
            card={card}
            program={card.program}
            claims={claims.filter(({ enrollmentId }) => enrollmentId === card.id)}
            claiming={action}
            onClaim={(itemId) => claim(card, itemId)}
            onOpen={setOpened}
          />
        ))}
      </View>
      {opened ? (
        <ClaimCode
          claim={opened}
          program={cards.find(({ id }) => id === opened.enrollmentId)?.program.name ?? ''}
          onClose={() => setOpened(undefined)}
        />
      ) : null}
    </KeyboardSafeFormModal>
  );
}

interface CatalogueProps {
  card: CustomerCard;
  program: RewardProgram;
  claims: readonly RewardClaim[];
  claiming: string | null;
  onClaim: (itemId: string) => void;
  onOpen: (claim: RewardClaim) => void;
}

function Catalogue({ card, program, claims, claiming, onClaim, onOpen }: CatalogueProps) {
  const { kind } = card;
  const translated = useVisibleText();
  const about = (act: string, name: string) => fillText('{act}: {name}', { act: translated(act), name });
  const { catalog = [], targetCount } = program.configuration;
  const items = catalog.filter(({ active }) => active);
  const { promises, terms } = writtenOf(program, card.currentValue, say);
  return (
    <KitSectionCard title={CATALOGUES[kind]} subtitle={standOf({ ...card, targetCount }, say)}>
      <View style={atoms.gapMd}>
        {promises.map((line) => (
          <AppText key={line} style={atoms.semibold}>
            {line}
          </AppText>
        ))}
        {items.length > 0 ? (
          <AppText muted variant="caption">
            {CLAIM_HINT}
          </AppText>
        ) : null}
        {items.map((item) => {
          const { id, name, description, icon, requirement, membershipDurationRequirement: stay } = item;
          const mayClaim = canClaimCustomerProgramReward(card, requirement, stay);
          return (
            <View key={id} style={[atoms.line, styles.apart]}>
              <View aria-hidden style={styles.tile}>
                <AppText translate={false} style={styles.glyph}>
                  {REWARD_GLYPHS[icon] ?? '★'}
                </AppText>
              </View>
              <View style={atoms.fill}>
                <AppText style={atoms.bold}>{name}</AppText>
                {description ? <AppText muted>{description}</AppText> : null}
                <AppText muted variant="caption">
                  {costOf(kind, item, say)}
                </AppText>
                {stay ? (
                  <AppText muted variant="caption">
                    {stayText(stay, say)}
                  </AppText>
                ) : null}
              </View>
              <KitButton
                compact
                tone="secondary"
                label={mayClaim ? 'Claim' : 'Locked'}
                accessibilityLabel={about(mayClaim ? 'Claim' : 'Locked', name)}
                busy={claiming === id}
                disabled={!mayClaim || claiming !== null}
                onPress={() => onClaim(id)}
              />
            </View>
          );
        })}
        {claims.length === 0 ? <AppText muted>{NO_CLAIMS[kind]}</AppText> : null}
        {claims.map((claim) => (
          <View key={claim.id} style={[atoms.line, styles.apart]}>
            <View style={atoms.fill}>
              <AppText style={atoms.bold}>{claim.rewardName}</AppText>
              <AppText muted translate={false} variant="caption">
                {claim.claimCode}
              </AppText>
              <AppText muted variant="caption">
                {CLAIM_STATES[stateOf(claim)] ?? 'CANCELLED'}
              </AppText>
            </View>
            <KitButton
              compact
              tone="secondary"
              label="View QR"
              accessibilityLabel={about('View QR', claim.rewardName)}
              disabled={stateOf(claim) !== 'pending'}
              onPress={() => onOpen(claim)}
            />
          </View>
        ))}
        {terms.map((line) => (
          <AppText key={line} muted variant="caption">
            {line}
          </AppText>
        ))}
      </View>
    </KitSectionCard>
  );
}

/** Shows the code of a claimed reward, which the customer holds out at the counter. */
function ClaimCode({
  claim,
  program,
  onClose,
}: {
  claim: RewardClaim;
  program: string;
  onClose: () => void;
}) {
  const { claimCode, programType, requirement, rewardName, expiresAt } = claim;
  return (
    <KeyboardSafeFormModal
      visible
      title={fillText('Redeem {program}', { program })}
      subtitle={rewardName}
      asTyped="subtitle"
      onClose={onClose}
      maxWidth={460}
      preferredHeight="content"
    >
      <View style={[atoms.gapMd, styles.code]}>
        <QrCode value={claimQrValue(claimCode)} name="Reward code" size={208} />
        <AppText selectable translate={false} variant="heading">
          {claimCode}
        </AppText>
        <AppText style={atoms.centered}>{fillText(CLAIM_USE, { kind: programType ?? '' })}</AppText>
        <AppText style={atoms.bold}>{reservedText(programType, requirement, say)}</AppText>
        <AppText muted style={atoms.centered}>
          One verified redemption completes the claim. Repeated scans are rejected.
        </AppText>
        <AppText muted>{fillText('Expires {time}', { time: wholeTimeText(expiresAt) })}</AppText>
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.lg,
    borderRadius: radii.lg,
  },
  logo: { width: 48, height: 48, borderRadius: radii.md, backgroundColor: '#FFF' },
  business: { color: colors.textOnBrand, fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold },
  holder: { color: colors.textOnBrand },
  tile: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: '#FDF0D9',
  },
  glyph: { color: '#8A5413', fontSize: 20, lineHeight: 26 },
  apart: { gap: spacing.md },
  code: { alignItems: 'center' },
});
