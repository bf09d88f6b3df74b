// npx tsx cloud/roleRights.ts: writes what each role may do into a new migration, after a change of the app's table.
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { KORVEL_ROLES } from '@/apps/korvel/offline/session/records';
import {
  DEVICE_MODE_PERMISSIONS,
  getKorvelPermissions,
  getQuickPinPermissions,
} from '@/apps/korvel/services/session/rights/permissionTable';

const migrations = join(__dirname, '..', 'supabase', 'migrations');
const newest = readdirSync(migrations).sort().at(-1)?.slice(0, 14);
const now = new Date().toISOString().replace(/\D/g, '').slice(0, 14);
const version = now > String(newest) ? now : String(Number(newest) + 1);

const lists = [
  ...KORVEL_ROLES.map((role) => [role, getKorvelPermissions(role)] as const),
  ['quick_pin', getQuickPinPermissions()] as const,
  ...Object.entries(DEVICE_MODE_PERMISSIONS),
];
const inLines = (rights: readonly string[]) =>
  rights.reduce((text, right) => {
    const isFull = text.length - text.lastIndexOf('\n') + right.length > 120;
    return `${text},${isFull ? '\n   ' : ''} ${right}`;
  });

const file = join(migrations, `${version}_role_rights.sql`);
writeFileSync(
  file,
  `-- What each role may do where the owner has not changed it. Written by \`npx tsx cloud/roleRights.ts\`.
delete from korvel.role_rights where not declared;
insert into korvel.role_rights (role_id, right_key)
select role_id, unnest(rights) from (values
${lists.map(([role, rights]) => `  ('${role}', '{\n    ${inLines(rights)}\n  }'::text[])`).join(',\n')}
) lists (role_id, rights);
`,
);
console.log(`Written: ${file}`);
