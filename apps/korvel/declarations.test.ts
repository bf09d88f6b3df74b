/*
 * Holds the declarations of pages, record kinds, rights and parts of a sale against the files they
 * stand in. The source files are searched as text, then loaded, and what they register is compared
 * with what the app's own indexes had found. Registration happens while a module loads, so the
 * order of loading matters, and some tests use a fresh module registry to start from nothing.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import '@/apps/korvel/offline/everyRecordKind';
import { declaredRights } from '@/apps/korvel/offline/session/declaredRights';
import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import { debtParts } from '@/apps/korvel/services/customers/debtParts';
import { saleParts } from '@/apps/korvel/services/sales/saleParts';
import { declaredPages, declaredPublicRoutes } from '@/apps/korvel/services/shell/declaredPages';
import { filipinoByEnglish } from '@/ui/language/korvelTranslations';

/**
 * Searches this folder and all below it, leaving out tests, and answers with absolute paths that
 * can be passed to require.
 */
function filesWith(declaration: RegExp): string[] {
  return readdirSync(__dirname, { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file) && !/\.test\./.test(file))
    .map((file) => join(__dirname, file))
    .filter((file) => declaration.test(readFileSync(file, 'utf8')));
}

/**
 * Matches only at the start of a line, as in "page(" or "export const x = page(", so a call inside
 * a function does not count as a declaration.
 */
const declaringFiles = () =>
  filesWith(/^((export )?const \w+ = )?(declare\w*Records|page|publicPage)(<.*>)?\(/m);

const allNames = () => [
  ...recordKinds().map(({ name }) => name),
  ...declaredPages().map(({ route }) => route as string),
  ...declaredPublicRoutes(),
];

test('every declaration is found by the name of its file: one that is not would neither sync nor open', () => {
  // Taken before any file is loaded by hand: these are the names that the indexes found by
  // themselves.
  const found = new Set(allNames());
  const forgotten = declaringFiles().flatMap((file) => {
    require(file);
    const missing = allNames().filter((name) => !found.has(name));
    // A name is charged to the file whose loading brought it up, and not again to those after it.
    for (const name of missing) found.add(name);
    return missing.map((name) => `${relative(__dirname, file)}: ${name}`);
  });
  expect(forgotten).toEqual([]);
});

test('what is named like a page is one: every visit loads it before its first screen', () => {
  const pages = declaringFiles();
  const others = filesWith(/./).filter(
    (file) => /services\/\w+\/\w+Pages?\.ts$/.test(file) && !pages.includes(file),
  );
  // The one exception has the name of a page file but declares none: it is the index of them.
  expect(others.map((file) => relative(__dirname, file))).toEqual(['services/shell/declaredPages.ts']);
});

test('every kind of record is found without the page that shows it: a device syncs before it is opened', () => {
  let found: string[] = [];
  // In this file's own registry, other imports may have registered kinds already. The isolated one
  // loads the index alone, and recordKinds has to be required inside it too, or it would answer
  // from the other list.
  jest.isolateModules(() => {
    require('@/apps/korvel/offline/everyRecordKind');
    const alone: typeof import('@/apps/korvel/offline/store/recordKinds') = require('@/apps/korvel/offline/store/recordKinds');
    found = alone.recordKinds().map(({ name }) => name);
  });
  for (const file of declaringFiles()) require(file);
  const forgotten = recordKinds().filter(({ name }) => !found.includes(name));
  expect(forgotten.map(({ name }) => name)).toEqual([]);
});

test('every part of a sale is found by the name of its file, and can be read before selling itself', () => {
  const files = filesWith(/= declareSalePart\(/);
  const declared = files.flatMap((file) => Object.values(require(file)));
  // Each export of such a file counts as a part, so a helper exported beside it would fail here.
  // The sets leave the order open.
  expect(new Set(saleParts)).toEqual(new Set(declared));
  jest.isolateModules(() => {
    for (const name of ['settlement', 'saleChanges']) {
      // Whichever of the two is read first would find the other empty.
      jest.doMock(`@/apps/korvel/services/sales/${name}`, () => {
        throw new Error('A part of the sale imports what sells.');
      });
    }
    for (const file of files) require(file);
  });
});

test('no route is declared twice: the later page would decide who opens the first', () => {
  // Read from the text, so that both declarations of a route are seen. Former routes count too:
  // one may not be the present route of another page.
  const routes = filesWith(/^(.* = )?page\(/m).flatMap((file) =>
    [...readFileSync(file, 'utf8').matchAll(/\b(?:route|formerly): '([^']+)'/g)].map(([, route]) => route),
  );
  // Keeps each repetition after the first: in a, b, a the last one has index 2, but indexOf gives
  // 0.
  expect(routes.filter((route, index) => routes.indexOf(route) !== index)).toEqual([]);
});

test('every declared page has its route, and stands below one that there is', () => {
  // For /a/b this tries a/b.tsx, a/b/index.tsx and a/[...page].tsx. A catch-all higher up does not
  // count.
  const hasRoute = (route: string) =>
    [`${route}.tsx`, `${route}/index.tsx`, `${dirname(route)}/[...page].tsx`].some((file) =>
      existsSync(join(__dirname, 'routes', file)),
    );
  // A page without a former route or a place in a menu gives its own route instead, which only
  // checks the same one again.
  const named = declaredPages().flatMap(({ route, formerly = route, menu }) => [
    route,
    formerly,
    menu?.below ?? route,
  ]);
  expect([...named, ...declaredPublicRoutes()].filter((route) => !hasRoute(route))).toEqual([]);
});

test('what declarations say has its Filipino form', () => {
  const said = [
    ...declaredRights().map(({ label }) => label),
    ...debtParts.map(({ label }) => label),
    ...declaredPages().flatMap(({ title, opening = '' }) => [title, opening]),
    ...recordKinds().flatMap(({ options: { called = '', fields = {} } }) => [
      called,
      ...Object.values(fields).flatMap(({ label, needed = '', hint = '', options = {} }) => [
        label,
        needed,
        hint,
        ...Object.values(options),
      ]),
    ]),
  ];
  const phrases = filipinoByEnglish();
  // Texts left out of a declaration became empty above and are skipped. A phrase must match its
  // English key exactly.
  expect(said.filter((text) => text && !phrases.has(text))).toEqual([]);
});
