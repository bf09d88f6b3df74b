const found = require.context('..', true, /^\.\/\w+\/(?!declared)\w+Pages?\.ts$/);
for (const file of found.keys()) found(file);

export { declaredPage, declaredPages, declaredPublicRoutes } from './page';
