// Spreads the code of the web app over files.
//
// Expo packs whatever two screens share into one file that every visit loads before its first screen: the till would
// wait for payroll. Here that file holds only what each visit needs. Other shared code lies in files of its own, and an
// import names every file that it needs, those first that the others build upon (see platform/web).
const { writeFileSync } = require('node:fs');
const { createRequire } = require('node:module');

const expoRequire = createRequire(require.resolve('expo/package.json'));
const { Chunk } = expoRequire('@expo/metro-config/build/serializer/serializeChunks');
const naming = expoRequire('@expo/metro-config/build/serializer/computeChunkFilenames');

/** How many characters the copies of a shared part may take in all before it gets a file of its own. */
const COPIES_MAY_TAKE = 50_000;

/**
 * Code that the first screens share with no more screens than these goes into a file of its own: it would
 * burden all that need the rest.
 */
const FEW = 5;

const sizeOf = (modules) =>
  modules.flatMap(({ output }) => output).reduce((size, { data }) => size + (data.code?.length ?? 0), 0);

function importsOf(module, graph, isWanted) {
  return [...module.dependencies.values()].flatMap(({ absolutePath, data }) => {
    const imported = isWanted(data.data.asyncType) && graph.dependencies.get(absolutePath);
    return imported ? [imported] : [];
  });
}

/** The modules and all that they import at once, without what is elsewhere. */
function withImports(modules, graph, isElsewhere) {
  const found = new Set(modules);
  for (const module of found) {
    for (const imported of importsOf(module, graph, (asyncType) => !asyncType)) {
      if (!isElsewhere(imported)) found.add(imported);
    }
  }
  return found;
}

/** Puts together what exactly the same entries need. */
function partsSharedBy(entries, graph, isElsewhere) {
  const usersOf = new Map();
  for (const entry of entries) {
    for (const module of withImports([entry], graph, isElsewhere)) {
      usersOf.set(module, [...(usersOf.get(module) ?? []), entry]);
    }
  }
  const parts = new Map();
  for (const [module, users] of usersOf) {
    if (users.length === 1) continue;
    const key = users.map(({ path }) => path).join();
    if (!parts.has(key)) parts.set(key, { users, modules: [] });
    parts.get(key).modules.push(module);
  }
  return [...parts.values()];
}

/**
 * Fifty small files of one screen are fifty questions on a slow line, and pack worse. So what the screens that open first
 * share with others lies in a few files, one for each choice of them that needs it. Whoever needs a part needs its imports
 * too: of two files, one at most builds upon the other.
 */
function putTogether(parts, isOpenedFirst) {
  const files = new Map();
  for (const part of parts) {
    const first = part.users.filter(({ path }) => isOpenedFirst(path));
    const key = first.length > 0 ? `${first.map(({ path }) => path)} ${part.users.length > FEW}` : part;
    if (!files.has(key)) files.set(key, { first: first.length, parts: [] });
    files.get(key).parts.push(part);
  }
  const mostUsers = ({ parts }) => Math.max(...parts.map(({ users }) => users.length));
  return [...files.values()].sort((a, b) => b.first - a.first || mostUsers(b) - mostUsers(a));
}

/**
 * Decides which code the first files hold, which files the parts get that screens share, and what else is
 * imported later.
 */
function planCode(page, graph, { isOnEveryVisit, isOpenedFirst }) {
  const isLater = (asyncType) => asyncType && asyncType !== 'worker';
  const importedLater = new Set(
    [...graph.dependencies.values()].flatMap((module) => importsOf(module, graph, isLater)),
  );
  const layouts = [...importedLater].filter(({ path }) => isOnEveryVisit(path));
  const first = withImports(layouts, graph, (module) => page.has(module));
  const isFirst = (module) => page.has(module) || first.has(module);
  const entries = [...importedLater].filter((module) => !isFirst(module));

  const parts = partsSharedBy(entries, graph, isFirst);
  const shared = parts.filter(({ users, modules }) => sizeOf(modules) * (users.length - 1) > COPIES_MAY_TAKE);
  return { first, shared: putTogether(shared, isOpenedFirst), entries };
}

/** Spreads the modules anew, but for those of the page itself and of workers. */
function spread(chunks, chunkOf, visits) {
  const common = [...chunks].find(({ name }) => name === '/__common.js');
  if (!common) return;
  const [page] = chunks;
  const { graph, options } = page;
  const { first, shared, entries } = planCode(page.deps, graph, visits);
  common.deps = first;
  const modulesOf = ({ parts }) => parts.flatMap(({ modules }) => modules);
  const housed = new Set(shared.flatMap(modulesOf));
  const isElsewhere = (module) => page.deps.has(module) || first.has(module) || housed.has(module);

  for (const chunk of chunks) if (chunk.isAsync && !chunk.sealed) chunks.delete(chunk);
  const sharedFiles = [];
  const addFile = (modules, parts) => {
    const file = new Chunk(modules[0].path, modules, graph, options, true);
    file.deps = withImports(modules, graph, isElsewhere);
    const needed = sharedFiles.filter((other) =>
      parts.some(({ users }) => other.parts.some((part) => users.every((user) => part.users.includes(user)))),
    );
    file.requiredChunks = new Set(needed.map((other) => other.file));
    chunks.add(file);
    return file;
  };
  for (const file of shared) sharedFiles.push({ ...file, file: addFile(modulesOf(file), file.parts) });
  for (const entry of entries) if (!housed.has(entry)) addFile([entry], [{ users: [entry] }]);

  chunkOf.clear();
  for (const chunk of [...chunks].reverse()) {
    for (const { path } of chunk.isAsync ? chunk.entries : chunk.deps) chunkOf.set(path, chunk);
  }
}

const { precomputeChunkFilenames } = naming;
const { getAsyncChunkTargets, getComputedPathsForAsyncDependencies, getStableChunkSource } = Chunk.prototype;
const sharedFilesOf = (chunk) => [...chunk.requiredChunks].filter(({ isAsync }) => isAsync);

/**
 * `isOnEveryVisit` tells by their paths the modules that are imported whatever a visit opens, `isOpenedFirst` the screens that
 * visits begin with. Which files these need is written to FIRST_FILES_LIST, so that a page can ask for them at once.
 */
exports.spreadWebCode = (visits) => {
  const filesOfFirst = new Map();
  naming.precomputeChunkFilenames = (plan) => {
    spread(plan.chunks, plan.chunksByPath, visits);
    return precomputeChunkFilenames(plan);
  };
  // In a development build nothing but their paths tells two screens of one name apart.
  Chunk.prototype.getStableChunkSource = function (config) {
    return getStableChunkSource.call(this, config) || [...this.entries].map(({ path }) => path).join();
  };
  // A file that names others gets a new name itself when theirs change.
  Chunk.prototype.getAsyncChunkTargets = function (chunkOf) {
    const targets = getAsyncChunkTargets.call(this, chunkOf);
    for (const target of targets) for (const file of sharedFilesOf(target)) targets.add(file);
    return targets;
  };
  Chunk.prototype.getComputedPathsForAsyncDependencies = function (chunkOf, nameOf) {
    const paths = getComputedPathsForAsyncDependencies.call(this, chunkOf, nameOf);
    for (const [path, address] of Object.entries(paths ?? {})) {
      const chunk = chunkOf.get(path);
      const shared = sharedFilesOf(chunk).map((file) => address.replace(nameOf.get(chunk), nameOf.get(file)));
      if (shared.length > 0) paths[path] = [...shared, address];
      if (visits.isOpenedFirst(path)) filesOfFirst.set(path, [paths[path]].flat());
    }
    const list = process.env.FIRST_FILES_LIST;
    if (list) writeFileSync(list, JSON.stringify([...filesOfFirst]));
    return paths;
  };
};
