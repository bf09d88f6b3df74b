/*
 * Searches the source text for stores and audit logs, and fails where one that belongs into
 * backups is declared outside the files allowed for it.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const app = join(__dirname, '../..');

/** The text of each call, up to the bracket that ends it. */
const declarationsIn = (text: string) =>
  text
    .split(/create(?:JsonStore(?:Family)?|OwnStore|AuditLog)[<(]/)
    .slice(1)
    .map((rest) => rest.slice(0, rest.indexOf('\n})')));

test('every setting that belongs into backups is declared in a file that they find', () => {
  // Files ending in `Stores.ts` are passed over, so a declaration there is accepted.
  const files = readdirSync(app, { recursive: true, encoding: 'utf8' }).filter((name) =>
    /^(services|offline)\/.*(?<!\.test|Stores|\/jsonStore|\/auditLog)\.ts$/.test(name),
  );
  const elsewhere = files.filter((name) => {
    // Values owned by the installation or an account, and those that can be rebuilt, may be
    // declared anywhere.
    const ofBackup = declarationsIn(readFileSync(join(app, name), 'utf8')).filter(
      (declaration) => !/owner: '(installation|account)'|rebuildable: true/.test(declaration),
    );
    return ofBackup.length > 0;
  });
  expect(elsewhere).toEqual([]);
});
