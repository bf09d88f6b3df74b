type Load = (files: string | readonly string[]) => Promise<void>;

const bundler = globalThis as unknown as { __loadBundleAsync: Load };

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
    for (const file of files) fetchAhead(file);
    for (const file of files) await loadFile(file);
  };
}
