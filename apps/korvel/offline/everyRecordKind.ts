// Whoever syncs, backs up or resets the business's records loads their declarations first: one that is not loaded
// would be forgotten. They are small, load nothing else, and are found by their names: `…Records.ts` and `…Ledger.ts`.
const found = require.context('.', true, /\/.+\/\w+(Records|Ledger)\.ts$/);
for (const file of found.keys()) found(file);
