import type { PhraseFile } from '@/ui/language/phraseFile';

export const shellPhrases: PhraseFile = {
  keyed: {},
  phrases: {},
};
