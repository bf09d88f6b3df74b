/*
 * Builds the lessons on reading the reports, from today's sales to stock, expenses, customers and
 * branches. They are fixed lists that depend neither on the edition nor on permissions. Mostly the
 * learner opens a tab and is shown one or two figures, with a sentence on what to do about them.
 * Two lessons reach beyond the reports page: one shows where a branch is opened in the settings,
 * the other ends with the shared step on the connection.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { whetherOnline } from './whetherOnline';

/**
 * For lessons on the shop's daily running, open to both roles. Customers, branches and the
 * question whether a figure is up to date are for the owner alone, and those lessons write out
 * their own list, so adding a role here leaves them as they are.
 */
const roles = ['owner', 'branch_sales_manager'] as const;

/**
 * Bound to the same path as the module's route below, so both strings have to change if the page
 * moves. The lesson on branches makes a second set of steps in place for /korvel/settings, because
 * its first step plays there; the steps after it return to the reports through this one.
 */
const reports = stepsOn('/korvel/reports');

/**
 * Each lesson finds its own way and takes nothing over from the one before: the three about goods
 * all open “Products” again, so they can be taken in any order. The period is chosen in two
 * presses, first “30 Days”, then the one wanted: “Today” for a look at closing, “Month” for
 * comparing branches. Both lessons therefore count on “30 Days” being the label on the page when
 * the learner arrives; if the reports start with another period, those first presses need its
 * name.
 */
export const reportLessons: LearnModule = {
  id: 'reports',
  label: inBoth('Sales and profit', 'Benta at kita'),
  route: '/korvel/reports',
  color: '#4F46E5',
  tutorials: [
    lesson({
      id: 'rpt-daily',
      title: ['How was today?', 'Kumusta ang benta ngayon?'],
      roles,
      steps: [
        reports.press(
          '30 Days',
          'One look at closing: only today counts.',
          'Isang tingin pagsara: ngayong araw lang.',
        ),
        reports.press('Today', 'Here you choose the days.', 'Dito pinipili ang mga araw.'),
        reports.see('Total Sales', 'The large figure is what you sold.', 'Ang malaking numero ang benta mo.'),
        reports.see(
          'Sales vs Cost',
          'Sales are not yet profit: here stands what the goods cost you, and what is left.',
          'Ang benta ay hindi pa kita: nandito ang puhunan, at kung magkano ang natira.',
        ),
      ],
    }),
    lesson({
      id: 'rpt-sales-read',
      title: ['Find your best days', 'Alamin ang malalakas na araw'],
      roles,
      steps: [
        reports.see(
          'Best day:',
          'Is it always Saturday? Then order on Thursday, and have somebody help you that day.',
          'Laging Sabado ba? Umorder ka na ng Huwebes, at magpatulong sa araw na iyon.',
        ),
        reports.tab('Sales', 'All about what was sold.', 'Lahat tungkol sa benta.'),
        reports.see(
          'button:Discounts',
          'What you let off. It grows each week? Ask who gives it.',
          'Ang ibinawas mo sa presyo. Lumalaki linggo-linggo? Alamin kung sino ang nagbibigay.',
        ),
        reports.see(
          'section:Busiest hours',
          'When do most of them come? Be two at the till then.',
          'Kailan pinakamarami? Dalawa dapat ang nasa POS sa oras na iyon.',
        ),
      ],
    }),
    lesson({
      id: 'rpt-inventory-read',
      title: ['What to buy, what to leave', 'Ano ang bibilhin, ano ang hindi na'],
      roles,
      steps: [
        reports.tab('Products', 'Look here before you go to the market.', 'Tingnan muna ito bago mamili.'),
        reports.see(
          'section:Need Reorder',
          'Gone and nearly gone: that is your shopping list.',
          'Ubos na at paubos na: iyon ang listahan mo sa pamimili.',
        ),
        reports.see(
          'Expiring',
          'Soon too old. Sell those first, cheaper if need be.',
          'Malapit nang ma-expire. Unahing ibenta ang mga iyon, kahit may bawas.',
        ),
      ],
    }),
    lesson({
      id: 'rpt-top-sellable',
      title: ['What sells best', 'Ano ang pinakamabenta'],
      roles,
      steps: [
        reports.tab('Products', 'Which ones must you never run out of?', 'Alin ang hindi dapat maubos?'),
        reports.see(
          'section:Top Selling',
          'Put them at the front. But eggs sell all day and leave little: look at the amount, too.',
          'Ilagay sa harap. Pero maghapon mabenta ang itlog, at maliit ang kita: tingnan din ang halaga.',
        ),
      ],
    }),
    lesson({
      id: 'rpt-inactive-products',
      title: ['What nobody buys', 'Ano ang hindi nabibili'],
      roles,
      steps: [
        reports.tab('Products', 'Money sits on your shelf.', 'May perang nakatengga sa estante.'),
        reports.see(
          'section:Slow Moving',
          'Put these next to something that sells, or make it two for one price. And don’t order them again.',
          'Itabi ang mga ito sa mabenta, o gawing dalawa sa isang presyo. At huwag nang umorder ulit.',
        ),
      ],
    }),
    lesson({
      id: 'rpt-expense-read',
      title: ['Where your money goes', 'Saan napupunta ang pera'],
      roles,
      steps: [
        reports.tab('Expenses', 'Rent, power, ice.', 'Renta, kuryente, yelo.'),
        reports.see(
          'Largest Expense',
          'Saving a little here helps more than saving on all the small ones.',
          'Mas malaking tulong ang konting tipid dito kaysa tipirin ang lahat ng maliliit.',
        ),
        reports.see(
          'section:Recent Expenses',
          'It looks too good? Then something was not written down. Small things from the drawer count, too.',
          'Parang ang liit? May hindi naitala. Kasama rin ang maliliit na kinuha sa kaha.',
        ),
      ],
    }),
    lesson({
      id: 'rpt-customer-read',
      title: ['Who comes back', 'Sino ang bumabalik'],
      roles: ['owner'],
      steps: [
        reports.tab('Customers', 'Your regulars feed the shop.', 'Suki ang bumubuhay sa tindahan.'),
        reports.see(
          'Returning',
          'Many are new, few return? Greet them by name, and give them points.',
          'Marami ang bago pero kaunti ang bumabalik? Tawagin sila sa pangalan, at bigyan ng points.',
        ),
        reports.see(
          'section:Loyalty summary',
          'It is empty? Only sales with a customer count: choose them on the till before they pay.',
          'Walang laman? Benta lang na may customer ang kasama: piliin siya sa POS bago magbayad.',
        ),
      ],
    }),
    lesson({
      id: 'rpt-branch-read',
      title: ['Compare your branches', 'Ikumpara ang mga branch'],
      roles: ['owner'],
      steps: [
        stepsOn('/korvel/settings').show(
          'settings:Branches',
          ['Your branches', 'Mga branch mo'],
          'Here you open a second branch. From then on, the reports have both, side by side.',
          'Dito binubuksan ang pangalawang branch. Mula noon, magkatabi ang dalawa sa reports.',
        ),
        reports.press(
          '30 Days',
          'Compare whole months: a single day can be rain, or a fiesta.',
          'Buong buwan ang ikumpara: baka umulan o may pista sa isang araw lang.',
        ),
        reports.press('Month', 'Like this.', 'Ganito.'),
      ],
    }),
    lesson({
      id: 'rpt-live-data',
      title: ['Is this figure up to date?', 'Bago ba ang numerong ito?'],
      roles: ['owner'],
      steps: [
        reports.see(
          'Total Sales',
          'What this device sells is in here the moment it is paid, also without internet.',
          'Nandito na agad ang benta ng device na ito, kahit walang internet.',
        ),
        whetherOnline(
          'Sales of other tills come while this is green. One is missing? Ask the cashier to open the till while there is internet.',
          'Pumapasok ang benta ng ibang POS habang berde ito. May kulang? Ipabukas sa cashier ang POS habang may internet.',
        ),
      ],
    }),
  ],
};
