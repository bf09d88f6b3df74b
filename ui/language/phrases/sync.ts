import type { PhraseFile } from '@/ui/language/phraseFile';

export const syncPhrases: PhraseFile = {
  keyed: {},
  phrases: {},
};
