import CloudOff from 'lucide-react-native/icons/cloud-off';
import Paperclip from 'lucide-react-native/icons/paperclip';
import Send from 'lucide-react-native/icons/send';
import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { X } from '@/ui/icons/lineIcons';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import type { SupportChat } from './useSupportChat';

export function SupportNotice({ text }: { text: string }) {
  if (!text) return null;
  return (
    <View role="status" style={styles.notice}>
      <CloudOff size={18} color={colors.warning} />
      <AppText style={[atoms.fill, styles.noticeText]}>{text}</AppText>
    </View>
  );
}

/** Usable without a network, too. */
export function SupportComposer({ chat }: { chat: SupportChat }) {
  const { draft, attachment, isBusy } = chat;
  const canSend = !isBusy && (draft.trim() !== '' || attachment !== undefined);
  return (
    <View style={styles.foot}>
      {attachment ? (
        <View style={atoms.line}>
          <Paperclip size={16} color={colors.brandDark} />
          <AppText translate={false} numberOfLines={1} style={atoms.fill}>
            {attachment.fileName}
          </AppText>
          <Tappable
            aria-label={fillText('Remove {name}', { name: attachment.fileName })}
            onPress={chat.removeAttachment}
            style={styles.button}
          >
            <X size={18} color={colors.textMuted} />
          </Tappable>
        </View>
      ) : null}
      <View style={atoms.line}>
        <Tappable
          aria-label="Attach a file"
          disabled={isBusy}
          onPress={() => void chat.attach()}
          style={styles.button}
        >
          <Paperclip size={22} color={colors.brandDark} />
        </Tappable>
        <View style={atoms.fill}>
          <TextField
            aria-label="Write a message"
            placeholder="Write a message"
            value={draft}
            onChangeText={chat.setDraft}
            onSubmitEditing={() => canSend && void chat.sendDraft()}
            submitBehavior="submit"
            returnKeyType="send"
            maxLength={4000}
          />
        </View>
        <Tappable
          aria-label="Send message"
          aria-busy={chat.isSending}
          disabled={!canSend}
          onPress={() => void chat.sendDraft()}
          style={[styles.send, !canSend && styles.disabled]}
        >
          <Send size={20} color={colors.textOnBrand} />
        </Tappable>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    marginHorizontal: spacing.md,
    marginBottom: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.warningSoft,
  },
  noticeText: { color: '#8A4A00', fontSize: 13, lineHeight: 18 },
  foot: {
    gap: spacing.xs,
    padding: spacing.sm,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
  button: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 22 },
  send: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 24,
    backgroundColor: colors.brand,
  },
  disabled: { opacity: 0.5 },
});
