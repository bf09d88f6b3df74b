// Loads the declarations of all records for syncs, backups and resets: a kind that is not loaded would be
// forgotten. The files are small, load nothing else, and are found by their names: `…Records.ts` and
// `…Ledger.ts`.
const found = require.context('.', true, /\/.+\/\w+(Records|Ledger)\.ts$/);
for (const file of found.keys()) found(file);
