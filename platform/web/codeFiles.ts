type Load = (files: string | readonly string[]) => Promise<void>;

const bundler = globalThis as unknown as { __loadBundleAsync: Load };

/**
 * How many files are asked for ahead: a few more than a server that takes them in turn answers side by side.
 */
const AHEAD = 12;

const asked = new Set<string>();

function fetchAhead(file: string) {
  if (asked.has(file)) return;
  asked.add(file);
  const link = document.createElement('link');
  link.rel = 'preload';
  link.as = 'script';
  link.href = file;
  document.head.append(link);
}

/**
 * Screens share files of code, and the bundler's own loader knows one file at a time. They come side by side but run
 * in the order that the build gave them: code that ran before what it imports would be broken until the next visit.
 */
export function loadSharedCodeFirst(): void {
  const loadFile = bundler.__loadBundleAsync;
  bundler.__loadBundleAsync = async (files) => {
    if (typeof files === 'string') return loadFile(files);
    // Each request costs a slow phone a moment: a hundred at once would keep it from answering a tap.
    files.slice(0, AHEAD).forEach(fetchAhead);
    for (const [index, file] of files.entries()) {
      await loadFile(file);
      const next = files[index + AHEAD];
      if (next) fetchAhead(next);
    }
  };
}
