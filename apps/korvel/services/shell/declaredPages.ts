const found = require.context('..', true, /\/\w+Page\.ts$/);
for (const file of found.keys()) found(file);

export { declaredPage, declaredPages } from './page';
