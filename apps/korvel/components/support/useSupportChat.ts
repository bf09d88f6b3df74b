import { useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { customerSupportService } from '@/apps/korvel/services/supportChat/customerSupportService';
import {
  SHOWN_MS,
  type SupportAttachmentUpload,
  type SupportMessage,
} from '@/apps/korvel/services/supportChat/supportRecords';
import { useAction } from '@/ui/useAction';

interface Conversation {
  ticketId?: string;
  subject?: string;
  messages: readonly SupportMessage[];
}

const PREFIX = 'korvel.customer-support.chat.v1.';
/** The conversation as it was last seen, for whoever opens it without a network. */
const lastChats = createJsonStoreFamily<Conversation>({
  prefix: PREFIX,
  keyOf: (userId) => PREFIX + userId.replace(/[^\w.-]/g, '_'),
  defaults: () => ({ messages: [] }),
  owner: 'installation',
});

const isRecent = ({ createdAt }: SupportMessage) => Date.now() - Date.parse(createdAt) < SHOWN_MS;

/** Reads the conversation that is on this device: it shows at once, also what has just been written. */
async function readConversation(userId: string): Promise<Conversation> {
  const known = await lastChats.of(userId).load();
  const waiting = await customerSupportService.waiting(userId);
  const sent = known.messages.filter(
    (message) => isRecent(message) && !waiting.some(({ id }) => id === message.id),
  );
  return {
    ticketId: known.ticketId ?? waiting[0]?.ticketId,
    subject: known.subject,
    messages: [...sent, ...waiting],
  };
}

async function fetchConversation(userId: string): Promise<void> {
  const { tickets, messages } = await customerSupportService.list();
  // An answer to a reported problem stands among the other messages. What is written next goes on with the newest conversation.
  const [ticket] = tickets;
  await lastChats.of(userId).save({ ticketId: ticket?.id, subject: ticket?.subject, messages });
  // Somebody who has the chat open sees what comes.
  await customerSupportService.markSupportRead(userId);
  await Promise.all(tickets.map(({ id }) => customerSupportService.markRead(id)));
}

const messageOf = (error: unknown, otherwise: string) =>
  (error instanceof Error && error.message && classifyUserFacingError(error).message) || otherwise;

/** The conversation of the last day, and what somebody can do in it. */
export function useSupportChat(session: KorvelSession | undefined) {
  const userId = session?.userId;
  const loaded = useLoaded({
    of: userId,
    domains: ['support'],
    load: () => readConversation(userId ?? ''),
  });
  const fetched = useLoaded({
    of: userId,
    domains: ['support'],
    load: () => fetchConversation(userId ?? '').finally(loaded.again),
  });
  const [draft, setDraft] = useState('');
  const [attachment, setAttachment] = useState<SupportAttachmentUpload>();
  const [notice, setNotice] = useState('');
  const { action, act } = useAction<'send' | 'attach'>();
  const { ticketId, subject, messages = [] } = loaded.value ?? {};

  const send = (request: { message: string; subject?: string; queued: string; failed: string }) =>
    act('send', async () => {
      if (!session) return;
      setNotice('');
      const { message, queued, failed } = request;
      // The text that is typed meanwhile is the next message.
      setDraft('');
      setAttachment(undefined);
      try {
        const sent = await customerSupportService.send({
          session,
          message,
          attachment,
          ticketId,
          subject: request.subject,
        });
        if (sent.queued) setNotice(queued);
        else {
          await lastChats.of(session.userId).update((chat) => ({
            ticketId: sent.ticketId,
            subject: chat.subject ?? request.subject,
            messages: [...chat.messages.filter(({ id }) => id !== sent.message.id), sent.message],
          }));
        }
        loaded.again();
      } catch (error) {
        setDraft((typed) => [draft, typed].filter(Boolean).join('\n'));
        setAttachment(attachment);
        setNotice(messageOf(error, failed));
      }
    });

  return {
    isLoading: loaded.state === 'loading' || (messages.length === 0 && fetched.state === 'loading'),
    hasChat: messages.length > 0,
    subject,
    messages,
    draft,
    setDraft,
    attachment,
    removeAttachment: () => setAttachment(undefined),
    notice,
    setNotice,
    isSending: action === 'send',
    isBusy: action !== null,
    open: (message: string, about: string) =>
      send({
        message,
        subject: about,
        queued: 'Your request is saved and will send automatically when the connection returns.',
        failed: 'Live support could not be opened.',
      }),
    sendDraft: () =>
      send({
        message: draft,
        queued: 'Message saved temporarily. It will send when your connection returns.',
        failed: 'Message was not sent.',
      }),
    attach: () =>
      act('attach', async () => {
        try {
          const file = await customerSupportService.chooseAttachment();
          if (file) setAttachment(file);
        } catch (error) {
          setNotice(messageOf(error, 'The file was not attached.'));
        }
      }),
  };
}

export type SupportChat = ReturnType<typeof useSupportChat>;
