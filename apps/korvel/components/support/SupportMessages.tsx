import Clock from 'lucide-react-native/icons/clock';
import Paperclip from 'lucide-react-native/icons/paperclip';
import { useRef } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { SupportMessage } from '@/apps/korvel/services/supportChat/supportRecords';
import { openLink } from '@/platform/page/links';
import { clockText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const STATUS: Readonly<Record<SupportMessage['deliveryStatus'], string>> = {
  sent: 'Sent',
  delivered: 'Delivered',
  read: 'Read',
  failed: 'Failed · retrying',
};

function Bubble({ message }: { message: SupportMessage }) {
  const say = useVisibleText();
  const { senderRole, createdAt, deliveryStatus, attachments } = message;
  const isOwn = senderRole === 'customer' || senderRole === 'owner';
  const isWaiting = isOwn && deliveryStatus === 'failed';
  const facts = [say(isOwn ? 'You' : 'Support'), clockText(createdAt)];
  if (isOwn) facts.push(say(STATUS[deliveryStatus]));
  return (
    <View style={[styles.message, isOwn && styles.own]}>
      <View style={[styles.bubble, isOwn && styles.ownBubble]}>
        <AppText translate={false} selectable style={styles.text}>
          {message.message}
        </AppText>
        {attachments.map(({ id, fileName, signedUrl }) => (
          <Tappable
            key={id}
            translate={false}
            disabled={!signedUrl}
            onPress={() => signedUrl && void openLink(signedUrl)}
            style={styles.file}
          >
            <Paperclip size={16} color={colors.brandDark} />
            <AppText translate={false} numberOfLines={1} style={[atoms.fill, styles.fileName]}>
              {fileName}
            </AppText>
          </Tappable>
        ))}
      </View>
      <View style={atoms.line}>
        {isWaiting ? <Clock size={13} color={colors.warning} /> : null}
        <AppText translate={false} style={[styles.facts, isWaiting && styles.waiting]}>
          {facts.join(' · ')}
        </AppText>
      </View>
    </View>
  );
}

/** The newest at the bottom, where it is answered. */
export function SupportMessages({ messages }: { messages: readonly SupportMessage[] }) {
  const list = useRef<ScrollView>(null);
  return (
    <ScrollView
      ref={list}
      onContentSizeChange={() => list.current?.scrollToEnd({ animated: false })}
      keyboardShouldPersistTaps="handled"
      style={atoms.fill}
      contentContainerStyle={styles.list}
    >
      {messages.map((message) => (
        <Bubble key={message.id} message={message} />
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  list: { flexGrow: 1, justifyContent: 'flex-end', gap: spacing.md, padding: spacing.md },
  message: { alignItems: 'flex-start', gap: 4 },
  own: { alignItems: 'flex-end' },
  bubble: {
    maxWidth: '84%',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    paddingVertical: 10,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.lg,
    borderBottomLeftRadius: 4,
    backgroundColor: colors.surface,
  },
  ownBubble: {
    borderColor: '#CDE8E5',
    borderBottomLeftRadius: radii.lg,
    borderBottomRightRadius: 4,
    backgroundColor: '#CFE9E5',
  },
  text: { color: colors.text, fontSize: 15, lineHeight: 21 },
  file: {
    minHeight: 44,
    minWidth: 180,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.accentSofter,
  },
  fileName: { color: colors.brandDark, fontWeight: fontWeight.semibold },
  facts: { color: colors.textMuted, fontSize: 12, lineHeight: 16 },
  waiting: { color: colors.warning, fontWeight: fontWeight.bold },
});
