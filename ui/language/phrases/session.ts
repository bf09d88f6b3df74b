import type { PhraseFile } from '@/ui/language/phraseFile';

export const sessionPhrases: PhraseFile = {
  keyed: {},
  phrases: {},
};
