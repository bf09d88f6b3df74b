// Whoever asks for pages asks here, and not beside their declaration: with this file they are all loaded.
const found = require.context('..', true, /^\.\/\w+\/(?!declared)\w+Pages?\.ts$/);
for (const file of found.keys()) found(file);

export { declaredPage, declaredPages, declaredPublicRoutes } from './page';
