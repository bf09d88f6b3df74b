import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { usePageName } from '@/apps/korvel/components/shell/usePageName';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { currentPosition, requestPermission, reverseGeocode } from '@/platform/device/location';
import { fillText } from '@/platform/values/filledText';
import { isEmailAddress } from '@/platform/values/isEmailAddress';
import { isPhoneNumber } from '@/platform/values/phoneNumbers';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { SUPPORT_TOPICS, type SupportTopic } from './supportTopics';
import type { SupportChat } from './useSupportChat';

/** Roughly where somebody is: coordinates never leave the device, unless the place has no name. */
async function findPlace(): Promise<{ label?: string; notice: string }> {
  const refused = { notice: 'Location was not shared. You can continue without it.' };
  const lost = { notice: 'Location could not be detected. You can continue without it.' };
  try {
    if ((await requestPermission()) !== 'granted') return refused;
    const position = await currentPosition();
    if (position === 'not_available') return lost;
    const address = await reverseGeocode(position).catch(() => null);
    const named =
      address && address !== 'not_available'
        ? [address.district, address.city, address.region].filter(Boolean).join(', ')
        : '';
    const label = named || [position.latitude, position.longitude].map((part) => part.toFixed(4)).join(', ');
    return { label, notice: 'Location added. Only this approximate support context will be sent.' };
  } catch {
    return lost;
  }
}

/** Asks what somebody needs and how to reach them, and says what may help at once. */
export function SupportIntake({ chat, session }: { chat: SupportChat; session: KorvelSession }) {
  const nameOf = usePageName();
  const [topic, setTopic] = useState<SupportTopic>();
  const [name, setName] = useState(session.firstName ?? '');
  const [phone, setPhone] = useState('');
  const [email, setEmail] = useState(session.email ?? '');
  const [place, setPlace] = useState('');
  const [isTried, setTried] = useState(false);
  const { action, act } = useAction<'locate'>();
  const canReach = isPhoneNumber(phone) || isEmailAddress(email);

  function locate() {
    void act('locate', async () => {
      chat.setNotice('Requesting location permission…');
      const { label, notice } = await findPlace();
      if (label) setPlace(label);
      chat.setNotice(notice);
    });
  }

  function goOn() {
    setTried(true);
    if (!topic || !canReach) return;
    const lines = [
      `Support intake: ${topic.label}.`,
      `Name: ${name.trim()}.`,
      `Contact number: ${phone.trim()}.`,
      `Email: ${email.trim()}.`,
      place ? `Approximate location: ${place}.` : 'Location not shared.',
      'Automated steps did not fully resolve the concern.',
    ];
    void chat.open(lines.join('\n'), `Support: ${topic.label}`);
  }

  return (
    <ScrollView keyboardShouldPersistTaps="handled" style={atoms.fill} contentContainerStyle={styles.page}>
      <View style={styles.bubble}>
        <AppText style={styles.text}>What can we help you with?</AppText>
        {SUPPORT_TOPICS.map((known) => (
          <Tappable
            key={known.id}
            role="radio"
            aria-checked={known === topic}
            onPress={() => setTopic(known)}
            hoveredStyle={atoms.softer}
            style={[styles.topic, known === topic && atoms.chosen]}
          >
            <AppText style={atoms.semibold}>{known.label}</AppText>
          </Tappable>
        ))}
      </View>
      {topic && topic.steps.length > 0 ? (
        <View style={styles.bubble}>
          <AppText style={atoms.bold}>This often helps:</AppText>
          {topic.steps.map((step) => (
            <AppText key={step} style={styles.text}>
              {fillText(step, { sales: nameOf('/korvel/transactions') })}
            </AppText>
          ))}
        </View>
      ) : null}
      {topic ? (
        <View style={styles.bubble}>
          <AppText style={styles.text}>Or write to a person. How can we reach you?</AppText>
          <TextField label="Name" value={name} onChangeText={setName} autoComplete="name" maxLength={80} />
          <TextField
            label="Phone number"
            value={phone}
            onChangeText={setPhone}
            inputMode="tel"
            autoComplete="tel"
            maxLength={30}
            error={isTried && !canReach ? 'Enter a phone number or an email address.' : undefined}
          />
          <TextField
            label="Email"
            value={email}
            onChangeText={setEmail}
            inputMode="email"
            autoCapitalize="none"
            autoComplete="email"
            maxLength={120}
          />
          {place ? (
            <AppText muted translate={false}>
              {place}
            </AppText>
          ) : (
            <KitButton
              compact
              tone="quiet"
              label="Add my approximate location"
              busy={action !== null}
              onPress={locate}
            />
          )}
          <KitButton label="Write to support" busy={chat.isSending} onPress={goOn} />
        </View>
      ) : null}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { gap: spacing.md, padding: spacing.md },
  bubble: {
    gap: spacing.sm,
    padding: spacing.md,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.lg,
    borderTopLeftRadius: 4,
    backgroundColor: colors.surface,
  },
  text: { color: colors.text, fontSize: 15, lineHeight: 21, fontWeight: fontWeight.regular },
  topic: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    borderRadius: radii.md,
  },
});
