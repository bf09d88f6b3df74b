import type { PhraseFile } from '@/ui/language/phraseFile';

export const commonPhrases: PhraseFile = {
  keyed: {},
  phrases: {},
};
