import { lesson, slide, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

const rights = stepsOn('/korvel/roles');

export const roleLessons: LearnModule = {
  id: 'roles',
  label: inBoth('What your staff may do', 'Ano ang puwede sa tauhan'),
  route: '/korvel/roles',
  color: '#9333EA',
  tutorials: [
    lesson({
      id: 'roles-setup',
      title: ['Decide what a cashier may open', 'Piliin kung ano ang bubuksan ng cashier'],
      roles: ['owner', 'super_admin'],
      slides: [
        slide(
          'roles-grid',
          ['Everybody sees what they need', 'Kung ano lang ang kailangan'],
          [
            'Open [Roles] and tap “Cashier”. All that is ticked is open to them.',
            'Buksan ang [Roles] at pindutin ang “Cashier”. Bukas sa kanila ang lahat ng may check.',
          ],
        ),
        slide(
          'roles-grid',
          ['Change it', 'Palitan ito'],
          [
            'Tap [Edit Role], then what you want to open or close.',
            'Pindutin ang [Edit Role], tapos ang gusto mong buksan o isara.',
          ],
        ),
        slide(
          'success',
          ['Save, and look at their phone', 'I-save, at tingnan ang phone nila'],
          [
            'Tap [Save permissions]. It holds on each device as soon as it is online.',
            'Pindutin ang [Save permissions]. Susunod ang bawat device kapag online na ito.',
          ],
        ),
      ],
      steps: [
        rights.use(
          'roles:list',
          inBoth('The roles', 'Ang mga role'),
          [
            'Whose rights do you want to see? Tap “Cashier”.',
            'Kaninong role ang titingnan mo? Pindutin ang “Cashier”.',
          ],
          ['Tap “Cashier”', 'Pindutin ang “Cashier”'],
        ),
        rights.use('roles:edit', 'Edit Role', [
          'Nothing changes by accident: this unlocks it.',
          'Para walang mapalitan nang hindi sinasadya: buksan muna ito.',
        ]),
        rights.use('roles:save-permissions', 'Save permissions', [
          'Tick what they may do, then save. For now, just save.',
          'I-check ang puwede nilang gawin, tapos i-save. Ngayon, i-save lang muna.',
        ]),
      ],
    }),
  ],
};

/** Lessons for those who may not open the page that they ask about: they lead where everybody may go. */
export const accessLessons: LearnModule = {
  id: 'access',
  label: inBoth('When you can’t get in', 'Kapag hindi mabuksan'),
  route: '/korvel/dashboard',
  color: '#1F2937',
  tutorials: [
    lesson({
      id: 'payroll-locked',
      title: ['A page does not open', 'May page na ayaw bumukas'],
      slides: [
        slide(
          'auth-login',
          ['Nothing is broken', 'Walang sira'],
          [
            'Each of you opens only what belongs to your work. Wages, for example, are for the owner.',
            'Ang sa trabaho mo lang ang nabubuksan mo. Halimbawa, sa may-ari lang ang sahod.',
          ],
        ),
        slide(
          'roles-grid',
          ['You need it?', 'Kailangan mo ba?'],
          [
            'Ask the owner, who can open it for you under [Roles].',
            'Sabihin sa may-ari. Mabubuksan niya ito para sa iyo sa [Roles].',
          ],
        ),
        slide(
          'pos-pin',
          ['You are the owner?', 'Ikaw ang may-ari?'],
          [
            'Then this device is in [Cashier View]. Tap [Return to Owner View] in the menu, and enter your PIN.',
            'Naka-[Cashier View] ang device na ito. Pindutin ang [Return to Owner View] sa menu, at ilagay ang PIN mo.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'rpt-empty-state',
      title: ['Nothing is shown. Where is it?', 'Walang lumalabas. Nasaan?'],
      slides: [
        slide(
          'tx-list',
          ['Look at the search first', 'Tingnan muna ang search'],
          [
            'Is there still a word in it? Take it out, and the list is back.',
            'May naiwan bang salita? Burahin, at babalik ang listahan.',
          ],
        ),
        slide(
          'reports-chart',
          ['Then at the days', 'Tapos ang mga araw'],
          [
            'After midnight a new day begins, with nothing sold. Choose yesterday.',
            'Paglampas ng hatinggabi, bagong araw na at wala pang benta. Piliin ang kahapon.',
          ],
        ),
        slide(
          'settings-owner-business',
          ['And at the branch', 'At ang branch'],
          [
            'Its name is at the top of Home. Each branch has its own sales.',
            'Nasa itaas ng Home ang pangalan nito. May sariling benta ang bawat branch.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'auth-foundation',
      title: ['Log in, and never be locked out', 'Mag-log in nang hindi nakakandado'],
      roles: ['owner'],
      slides: [
        slide(
          'auth-login',
          ['Your email is the key', 'Email mo ang susi'],
          [
            'You log in with it on any phone, and your shop is there.',
            'Mag-log in gamit ito sa kahit anong phone, at nandoon ang tindahan mo.',
          ],
        ),
        slide(
          'auth-reset',
          ['Forgot your password?', 'Nakalimutan ang password?'],
          [
            'Tap [Forgot password?] on the login page. A code comes by email.',
            'Pindutin ang [Forgot password?] sa login. May darating na code sa email.',
          ],
        ),
        slide(
          'pos-pin',
          ['Don’t share it with your staff', 'Huwag ipagamit sa tauhan'],
          [
            'Give each of them a PIN instead. Then you know who sold what.',
            'Bigyan ng sariling PIN ang bawat isa. Alam mo kung sino ang nagbenta.',
          ],
        ),
      ],
    }),
  ],
};
