import type { PhraseFile } from '@/ui/language/phraseFile';

export const legalPhrases: PhraseFile = {
  keyed: {},
  phrases: {},
};
