import { lesson, slide } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

export const attendanceLessons: LearnModule = {
  id: 'attendance',
  label: inBoth('Hours', 'Oras ng trabaho'),
  route: '/korvel/attendance',
  color: '#0891B2',
  tutorials: [
    lesson({
      id: 'attendance-check-in-out',
      title: ['Clock in and out', 'Mag-time in at time out'],
      slides: [
        slide(
          'payroll-form',
          ['First thing when you come', 'Unahin ito pagdating'],
          ['Open [Attendance] and tap your name.', 'Buksan ang [Attendance] at pindutin ang pangalan mo.'],
        ),
        slide(
          'pos-pin',
          ['Tap Clock in', 'Pindutin ang Time in'],
          [
            'Or scan the code of your ID. From now on you are paid.',
            'O i-scan ang code ng ID mo. Mula ngayon, bayad ang oras mo.',
          ],
        ),
        slide(
          'success',
          ['Last thing when you go', 'Huli ito bago umuwi'],
          [
            'Tap your name again, then [Clock out]. Forgot it? Tell the owner today, not on payday.',
            'Pindutin ulit ang pangalan, tapos [Clock out]. Nakalimutan? Sabihin agad sa may-ari, huwag sa araw ng suweldo.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'attendance-edit-history',
      title: ['Correct somebody’s hours', 'Itama ang oras ng tauhan'],
      roles: ['owner', 'branch_sales_manager'],
      slides: [
        slide(
          'payroll-run',
          ['Somebody forgot to clock out', 'May nakalimot mag-time out'],
          [
            'In [Attendance], open [Hours]. “Please check” stands beside them.',
            'Sa [Attendance], buksan ang [Hours]. May nakasulat sa tabi niya na tingnan.',
          ],
        ),
        slide(
          'payroll-form',
          ['Tap the day', 'Pindutin ang araw'],
          [
            'Enter when they really went, and write who told you so.',
            'Ilagay kung kailan talaga siya umuwi, at isulat kung sino ang nagsabi.',
          ],
        ),
        slide(
          'tx-list',
          ['Who changed it before?', 'Sino ang nagpalit dati?'],
          [
            '[Timeline Audit] keeps each correction, with its name and time.',
            'Nasa [Timeline Audit] ang bawat pagtatama, pati kung sino at kailan.',
          ],
        ),
      ],
    }),
  ],
};
