import type { PhraseFile } from '@/ui/language/phraseFile';

export const workspacePhrases: PhraseFile = {
  keyed: {},
  phrases: {},
};
