import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

export const posLessons: LearnModule = {
  id: 'pos',
  label: inBoth('Selling', 'Pagbebenta'),
  route: '/korvel/pos',
  color: '#1B4D47',
  tutorials: [
    {
      id: 'pos-first-sale',
      title: inBoth('Make your first sale', 'Gawin ang unang benta'),
      duration: '~1 min',
      roles: ['all'],
      slides: [
        {
          title: inBoth('Open the till', 'Buksan ang kaha'),
          body: inBoth('The till is where you sell.', 'Sa kaha ka nagbebenta.'),
          visual: 'welcome-pos',
        },
      ],
    },
  ],
};
