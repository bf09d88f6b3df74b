import { inBursts, type NoticeSource, ownLog, stableId } from '@/apps/korvel/offline/notifications/notice';
import { fillText, joined } from '@/platform/values/filledText';
import { roleManagementService } from './roleManagementService';

const TITLES = {
  role_enabled: 'Role enabled',
  role_disabled: 'Role disabled',
  permission_changed: 'Role permission changed',
} as const;

export const roleNotices: NoticeSource = {
  for: ['roles.manage'],
  domains: [],
  async list(branch) {
    const records = ownLog(branch, await roleManagementService.listAuditRecords());
    const notices = records.map(({ id, action, role, permission, actorEmail, createdAt }) => {
      const name = role.replaceAll('_', ' ');
      return {
        id: stableId('role-audit', id),
        category: 'security' as const,
        priority: action === 'permission_changed' ? ('warning' as const) : ('info' as const),
        title: TITLES[action] ?? 'Role settings changed',
        message: joined(name, permission?.replaceAll('.', ' ')),
        relatedRoute: '/korvel/roles',
        relatedEntityId: role,
        createdAt,
        details: { user: actorEmail ?? 'Owner', module: 'Roles' },
        subject: name,
      };
    });
    return inBursts(notices, (count) => fillText('{count} role permissions changed', { count }));
  },
};
