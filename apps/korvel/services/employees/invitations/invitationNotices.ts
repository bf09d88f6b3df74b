/*
 * Works out the notices about a branch's invitations from the store each time they are listed, and
 * keeps none of them itself. An invitation can give two: one for its creation and one for how it
 * ended. Their ids are built from different prefixes and the invitation's id, which keeps the two
 * apart. The age limit is applied last, to the finished notices.
 */
import {
  type Notice,
  type NoticeSource,
  stableId,
  tellsSince,
} from '@/apps/korvel/offline/notifications/notice';
import { ROLE_LABELS } from '@/apps/korvel/offline/session/roleLabels';
import { fillText, joined } from '@/platform/values/filledText';
import { type EmployeeInvitation, invitationStore } from './invitationStores';
import { nameOf } from './invitations';

function noticesOf(invitation: EmployeeInvitation): Notice[] {
  const { id, role, status, createdAt, updatedAt, email } = invitation;
  const name = nameOf(invitation);
  const about = {
    category: 'employees',
    relatedRoute: '/korvel/roles',
    relatedEntityId: id,
    details: { module: 'Roles' },
  } satisfies Partial<Notice>;
  // Told only with an e-mail: people who work on the business's own devices alone were never asked.
  const created: Notice = {
    ...about,
    id: stableId('employee-invite-created', id),
    priority: 'info',
    title: 'Invitation created',
    message: joined(name, ROLE_LABELS[role], 'pending staff setup.'),
    createdAt,
  };
  // Dated by updatedAt, as an invitation stores no separate time for its answer. Pending and
  // inactive invitations have none.
  const answer: Notice | undefined =
    status === 'cancelled'
      ? {
          ...about,
          id: stableId('employee-invite-cancelled', id),
          priority: 'warning',
          title: 'Invitation cancelled',
          message: fillText('{name} can no longer accept this invite.', { name }),
          createdAt: updatedAt,
        }
      : status === 'accepted'
        ? {
            ...about,
            id: stableId('employee-invite-accepted', id),
            priority: 'info',
            title: 'Invitation accepted',
            message: fillText('{name} is now active for assigned branch access.', { name }),
            createdAt: updatedAt,
          }
        : undefined;
  // An accepted invitation with an e-mail gives two notices, a pending one gives one, and a
  // pending one without an e-mail gives none.
  return [...(email ? [created] : []), ...(answer ? [answer] : [])];
}

export const invitationNotices: NoticeSource = {
  for: ['roles.manage'],
  domains: [],
  async list({ businessId, branchId }) {
    const since = tellsSince();
    const own = (await invitationStore.load()).filter(
      (invitation) => invitation.businessId === businessId && invitation.branchId === branchId,
    );
    // Filters notices and not invitations: one created long ago and accepted today still tells of
    // the acceptance, though no longer of its creation.
    return own.flatMap(noticesOf).filter(({ createdAt }) => createdAt >= since);
  },
};
