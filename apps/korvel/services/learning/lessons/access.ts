/*
 * Holds two modules of lessons: one about setting the rights of staff, and one for people who
 * can't find or open something. Step builders bound to a page make the steps, and `lesson` turns
 * each entry into a tutorial with a title in both languages. A step carries its own route, so a
 * lesson may run on pages other than the one its module names. Lessons without `roles` are for
 * everybody, which limits the pages that they may lead to.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

/**
 * Used only by lessons that are restricted by role, the login lesson among them.
 */
const rights = stepsOn('/korvel/roles');
/**
 * Gives the one step about locked pages, which is only to be read: the menu button is pointed at,
 * not pressed.
 */
const home = stepsOn('/korvel/dashboard');
/**
 * The filter lesson practises here, though its advice is meant for other pages too. It is open to
 * everybody, so its page has to be one that everybody can reach.
 */
const notices = stepsOn('/korvel/notifications');

/**
 * The steps go in the order of use: choose a role, unlock it, save it. They aim at registered
 * targets by `use` instead of going by button names, so the first can carry a title in both
 * languages and its own hint. The text asks for “Cashier” while the target is the whole list, so
 * the text alone tells which role to tap.
 */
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
      steps: [
        home.see(
          'button:Open menu',
          'Nothing is broken: each of you opens only what belongs to your work. You need more? The owner can open it for you.',
          'Walang sira: ang sa trabaho mo lang ang nabubuksan mo. Kailangan mo pa ng iba? Mabubuksan ito ng may-ari para sa iyo.',
        ),
      ],
    }),
    lesson({
      id: 'rpt-empty-state',
      title: ['Nothing is shown. Where is it?', 'Walang lumalabas. Nasaan?'],
      steps: [
        notices.press(
          'Filter notifications',
          'Perhaps only some of it is shown. On each page, look at the search and the filter first.',
          'Baka ilan lang ang ipinapakita. Sa bawat page, tingnan muna ang search at ang filter.',
        ),
        notices.press(
          'All',
          'It is all back. Still nothing? Choose other days, or another branch.',
          'Bumalik lahat. Wala pa rin? Pumili ng ibang araw, o ibang branch.',
        ),
      ],
    }),
    lesson({
      id: 'auth-foundation',
      title: ['Log in, and never be locked out', 'Mag-log in nang hindi nakakandado'],
      roles: ['owner'],
      steps: [
        rights.tab(
          'Access',
          'Your email and password are the key to your shop, on any phone. Keep them to yourself.',
          'Email at password mo ang susi ng tindahan, sa kahit anong phone. Huwag ipagamit sa iba.',
        ),
        rights.see(
          'section:Role + PIN device setup',
          'Give each of your staff a PIN instead. Then you know who sold what.',
          'Bigyan ng sariling PIN ang bawat tauhan. Alam mo kung sino ang nagbenta.',
        ),
      ],
    }),
  ],
};
