/*
 * Teaches clocking in and out to everybody, and correcting hours to those who manage staff. Both
 * lessons run on the attendance page, and their steps are in the order in which the page is worked
 * through.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

/**
 * Binds the page once; the methods differ in what they point at and in whether the step is only to
 * be read.
 */
const hours = stepsOn('/korvel/attendance');

/**
 * The clock button goes through `use` rather than `press`, because `press` would show its English
 * name and take no hint. In the second lesson “list:first” is aimed at twice: first it is the
 * person to open, then the day in what has opened. The second time it is a step to read, so no
 * real hours have to be changed for the lesson.
 */
export const attendanceLessons: LearnModule = {
  id: 'attendance',
  label: inBoth('Hours', 'Oras ng trabaho'),
  route: '/korvel/attendance',
  color: '#0891B2',
  tutorials: [
    lesson({
      id: 'attendance-check-in-out',
      title: ['Clock in and out', 'Mag-time in at time out'],
      steps: [
        hours.first(
          ['Your name', 'Ang pangalan mo'],
          'First thing when you come, last thing when you go.',
          'Unahin ito pagdating, at huli bago umuwi.',
        ),
        hours.use(
          'button:Time clock',
          inBoth('The large button', 'Ang malaking button'),
          [
            'It knows whether you come or go. Forgot it? Tell the owner today, not on payday.',
            'Alam nito kung dumarating ka o uuwi. Nakalimutan? Sabihin agad sa may-ari, huwag sa araw ng suweldo.',
          ],
          ['Tap it', 'Pindutin ito'],
        ),
      ],
    }),
    lesson({
      id: 'attendance-edit-history',
      title: ['Correct somebody’s hours', 'Itama ang oras ng tauhan'],
      roles: ['owner', 'branch_sales_manager'],
      steps: [
        hours.press('Hours', 'Somebody forgot to clock out.', 'May nakalimot mag-time out.'),
        hours.first(['Whose hours?', 'Kaninong oras?'], 'Open the person.', 'Buksan ang tauhan.'),
        hours.show(
          'list:first',
          ['The day', 'Ang araw'],
          'Tap the day, and enter when they really went, and who told you so.',
          'Pindutin ang araw, at ilagay kung kailan talaga siya umuwi, at kung sino ang nagsabi.',
        ),
      ],
    }),
  ],
};
