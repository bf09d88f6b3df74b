// npx tsx cloud/roleRights.ts: writes what each role may do into the cloud's file of rights, after a change of the app's table.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { KORVEL_ROLES } from '@/apps/korvel/offline/session/roles';
import {
  DEVICE_MODE_PERMISSIONS,
  getKorvelPermissions,
  getQuickPinPermissions,
} from '@/apps/korvel/services/session/rights/permissionTable';

const file = join(__dirname, '..', 'supabase', 'migrations', '20261225002000_rights.sql');

/**
 * Roles, the quick PIN and the device modes all become rows of the one list, each a name with its
 * rights.
 */
const lists = [
  ...KORVEL_ROLES.map((role) => [role, getKorvelPermissions(role)] as const),
  ['quick_pin', getQuickPinPermissions()] as const,
  ...Object.entries(DEVICE_MODE_PERMISSIONS),
];
/**
 * Without a start value the first right opens the text, so an empty list of rights throws here.
 */
const inLines = (rights: readonly string[]) =>
  rights.reduce((text, right) => {
    const isFull = text.length - text.lastIndexOf('\n') + right.length > 120;
    return `${text},${isFull ? '\n   ' : ''} ${right}`;
  });

const written = readFileSync(file, 'utf8');
/**
 * Everything from this select to the end of the file is replaced, so the list must stay the last
 * statement in it.
 */
const start = written.indexOf('select role_id, unnest(rights) from (values');
if (start < 0) throw new Error(`${file} has no list of what each role may do.`);
writeFileSync(
  file,
  `${written.slice(0, start)}select role_id, unnest(rights) from (values
${lists.map(([role, rights]) => `  ('${role}', '{\n    ${inLines(rights)}\n  }'::text[])`).join(',\n')}
) lists (role_id, rights);
`,
);
