import { PGlite } from '@electric-sql/pglite';
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto';

async function main() {
  const t = Date.now();
  const db = await PGlite.create({ extensions: { pgcrypto } });
  console.log('create', Date.now() - t);
  console.log((await db.query('select version(), current_user')).rows);
  await db.exec(
    `create schema extensions; create extension pgcrypto with schema extensions; create role anon nologin; create role authenticated nologin; create publication supabase_realtime;`,
  );
  console.log('ext', Date.now() - t);
  const dump = await db.dumpDataDir('none');
  console.log('dump', dump.size, Date.now() - t);
  const t2 = Date.now();
  const db2 = await PGlite.create({ loadDataDir: dump, extensions: { pgcrypto } });
  console.log('load', Date.now() - t2);
  console.log(
    (
      await db2.query(
        `select extensions.crypt('a', extensions.gen_salt('bf',4)), extensions.digest('a','sha256'), sha256('a'::bytea)`,
      )
    ).rows,
  );
  for (let i = 0; i < 3; i++) {
    const s = Date.now();
    for (let k = 0; k < 100; k++)
      await db2.transaction(async (tx) => {
        await tx.exec('set local role anon; select 1');
        await tx.query('select $1::text as x', ['a']);
      });
    console.log('100 tx', Date.now() - s);
  }
}
main();
