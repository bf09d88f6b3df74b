import type { PhraseFile } from './phraseFile';
import { commonPhrases } from './phrases/common';
import { errorPhrases } from './phrases/errors';
import { sessionPhrases } from './phrases/session';
import { shellPhrases } from './phrases/shell';
import { syncPhrases } from './phrases/sync';
import { workspacePhrases } from './phrases/workspace';

/** Where two files give one English text, the later file wins. */
const phraseFiles: readonly PhraseFile[] = [
  commonPhrases,
  sessionPhrases,
  workspacePhrases,
  shellPhrases,
  syncPhrases,
  errorPhrases,
];

export type KorvelLanguage = 'english' | 'filipino';

type Dictionary = Readonly<Record<string, string>>;

function join(files: readonly PhraseFile[]) {
  const english: Record<string, string> = {};
  const filipino: Record<string, string> = {};
  const phrases: Record<string, string> = {};
  for (const file of files) {
    for (const [key, [inEnglish, inFilipino]] of Object.entries(file.keyed ?? {})) {
      english[key] = inEnglish;
      filipino[key] = inFilipino;
    }
    Object.assign(phrases, file.phrases);
  }
  return { english, filipino, phrases };
}

export const korvelTranslations: { english: Dictionary; filipino: Dictionary; phrases: Dictionary } =
  join(phraseFiles);
