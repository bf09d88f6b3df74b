// A setting that no loaded store declares is in no backup, and no backup may bring it back: whoever copies or restores loads
// them all first. They are found by their names, `…Stores.ts`; `everyValue.test.ts` says which stands elsewhere.
const found = require.context('../..', true, /^\.\/(offline|services)\/.+Stores\.ts$/);
for (const file of found.keys()) found(file);
