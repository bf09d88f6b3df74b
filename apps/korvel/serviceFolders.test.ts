/*
 * Fails when folders of services import each other in a circle. The source text is searched for
 * imports, which become ways such as "a → b", and a depth-first walk over these looks for a
 * circle; the test then names the files behind it.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const services = join(__dirname, 'services');

/** By "folder → folder", the files that import so. */
function importsBetweenFolders(): ReadonlyMap<string, string[]> {
  const found = new Map<string, string[]>();
  const files = readdirSync(services, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /\.tsx?$/.test(file) && !/\.test\./.test(file),
  );
  for (const file of files) {
    const [folder] = file.split('/');
    const text = readFileSync(join(services, file), 'utf8');
    for (const [, other] of text.matchAll(/'@\/apps\/korvel\/services\/(\w+)\//g)) {
      const way = `${folder} → ${other}`;
      if (folder !== other) found.set(way, [...(found.get(way) ?? []), file]);
    }
  }
  return found;
}

/** The first way that leads from a folder back to itself. */
function knotIn(ways: readonly string[]): string[] | undefined {
  const done = new Set<string>();
  const follow = (folder: string, path: readonly string[]): string[] | undefined => {
    // With the path a, b, c and b met again, the knot is b, c, b: what merely led to it is cut
    // off.
    if (path.includes(folder)) return [...path.slice(path.indexOf(folder)), folder];
    if (done.has(folder)) return undefined;
    for (const way of ways.filter((one) => one.startsWith(`${folder} → `))) {
      const knot = follow(way.split(' → ')[1] ?? '', [...path, folder]);
      if (knot) return knot;
    }
    // Marked only after all its ways ended without a knot, so later walks can skip it.
    done.add(folder);
    return undefined;
  };
  for (const way of ways) {
    const knot = follow(way.split(' → ')[0] ?? '', []);
    if (knot) return knot;
  }
  return undefined;
}

test('no folder of services imports one that imports it, by whatever way: neither could be read or changed alone', () => {
  const imports = importsBetweenFolders();
  const knot = knotIn([...imports.keys()]);
  // The knot a, b, a yields two steps, a → b and b → a, each with its files.
  const files = knot?.slice(1).map((folder, index) => {
    const way = `${knot[index]} → ${folder}`;
    return `${way}: ${imports.get(way)?.join(', ')}`;
  });
  expect(files).toBeUndefined();
});
