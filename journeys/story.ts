import type { Browser, BrowserContext, BrowserContextOptions } from 'playwright-core';

export interface StoryContext {
  browser: Browser;
  /** A browser with a place of its own on the disk: what it stored is there again after it was closed. */
  openOwnBrowser(options?: BrowserContextOptions): Promise<BrowserContext>;
  baseUrl: string;
  /** The story's own cloud, empty at the start; null for a story that asked for none. */
  cloud: { url: string; anonKey: string; controlUrl: string } | null;
}

/** What a `*.journey.ts` file exports. */
export interface Story {
  name: string;
  /** False for a story of a device that has never met a cloud. */
  cloud?: boolean;
  /** Each of them is a story by itself, and several run side by side. */
  parts?: readonly string[];
  run(context: StoryContext, part?: string): Promise<void>;
}
