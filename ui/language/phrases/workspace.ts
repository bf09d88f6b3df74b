import type { PhraseFile } from '@/ui/language/phraseFile';

export const workspacePhrases: PhraseFile = {
  keyed: {
    choose_business_branch: ['Choose business and branch', 'Piliin ang negosyo at branch'],
    choose_business_branch_subtitle: [
      'Pick where you are working today.',
      'Piliin kung saan ka naka-duty ngayon.',
    ],
    loading_business_access: ['Loading your businesses…', 'Kinukuha ang mga negosyo mo…'],
  },
  phrases: {},
};
