import { lesson, slide } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

const roles = ['owner', 'branch_sales_manager'] as const;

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
      slides: [
        slide(
          'reports-chart',
          ['One look at closing', 'Isang tingin pagsara'],
          [
            'Open [Reports]. The large figure is what you sold.',
            'Buksan ang [Reports]. Ang malaking numero ang benta mo.',
          ],
        ),
        slide(
          'reports-chart',
          ['Choose the days', 'Piliin ang mga araw'],
          [
            'Tap the days beside it, “30 Days”, and choose [Today].',
            'Pindutin ang mga araw sa tabi nito, “30 araw”, at piliin ang [Today].',
          ],
        ),
        slide(
          'reports-breakdown',
          ['Sales are not yet profit', 'Ang benta ay hindi pa kita'],
          [
            'Below stands what the goods cost you, and what is left.',
            'Nasa ibaba kung magkano ang puhunan, at kung magkano ang natira.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'rpt-sales-read',
      title: ['Find your best days', 'Alamin ang malalakas na araw'],
      roles,
      slides: [
        slide(
          'reports-chart',
          ['The dark bar is the best one', 'Ang madilim na bar ang pinakamalakas'],
          [
            'In [Reports], each bar is one day. Tap one to see its sales.',
            'Sa [Reports], isang araw ang bawat bar. Pindutin para makita ang benta.',
          ],
        ),
        slide(
          'reports-chart',
          ['Is it always Saturday?', 'Laging Sabado ba?'],
          [
            'Then order on Thursday, and have somebody help you that day.',
            'Umorder ka na ng Huwebes, at magpatulong sa araw na iyon.',
          ],
        ),
        slide(
          'tx-list',
          ['Gross and net', 'Gross at net'],
          [
            'In the tab [Sales], [Net sales] is what stayed with you after returns and discounts.',
            'Sa tab na [Sales], ang [Net sales] ang natira matapos ang mga isinauli at bawas.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'rpt-inventory-read',
      title: ['What to buy, what to leave', 'Ano ang bibilhin, ano ang hindi na'],
      roles,
      slides: [
        slide(
          'inv-list',
          ['Before you go to the market', 'Bago mamili'],
          ['In [Reports], open the tab [Products].', 'Sa [Reports], buksan ang tab na [Products].'],
        ),
        slide(
          'stock-count',
          ['Gone and nearly gone', 'Ubos na at paubos na'],
          [
            'Tap [Low Stock] or [Out of Stock]: that is your shopping list.',
            'Pindutin ang [Low Stock] o [Out of Stock]: iyon ang listahan mo sa pamimili.',
          ],
        ),
        slide(
          'reports-breakdown',
          ['Soon too old', 'Malapit nang ma-expire'],
          [
            'Tap [Expiring], and sell those first, cheaper if need be.',
            'Pindutin ang [Expiring], at unahing ibenta ang mga iyon, kahit may bawas.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'rpt-top-sellable',
      title: ['What sells best', 'Ano ang pinakamabenta'],
      roles,
      slides: [
        slide(
          'reports-breakdown',
          ['Never run out of these', 'Huwag maubusan nito'],
          [
            'In [Reports], open [Products]. [Top Selling] has your best ten.',
            'Sa [Reports], buksan ang [Products]. Nasa [Top Selling] ang sampung pinakamabenta.',
          ],
        ),
        slide(
          'pos-grid',
          ['Put them where people look', 'Ilagay kung saan nakikita'],
          [
            'At the front, at eye level. And order them before all others.',
            'Sa harap, kapantay ng mata. At ito ang unahin sa pag-order.',
          ],
        ),
        slide(
          'reports-chart',
          ['Many sold is not much earned', 'Mabenta, pero magkano ang kita?'],
          [
            'Eggs sell all day and leave little. Look at the amount beside it, too.',
            'Maghapon mabenta ang itlog, pero maliit ang kita. Tingnan din ang halaga sa tabi.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'rpt-inactive-products',
      title: ['What nobody buys', 'Ano ang hindi nabibili'],
      roles,
      slides: [
        slide(
          'inv-list',
          ['Money that sits on the shelf', 'Perang nakatengga sa estante'],
          [
            'In [Reports], open [Products] and go down to [Slow Moving].',
            'Sa [Reports], buksan ang [Products] at bumaba sa [Slow Moving].',
          ],
        ),
        slide(
          'inv-list',
          ['Sell it cheaper', 'Ibenta nang may bawas'],
          [
            'Put it next to something that sells, or make it a pair for one price.',
            'Itabi sa mabenta, o gawing dalawa sa isang presyo.',
          ],
        ),
        slide(
          'inv-adjust',
          ['And don’t order it again', 'At huwag nang umorder ulit'],
          [
            'In [Products], open it and tap [Archive]. It leaves the till, but its old sales stay.',
            'Sa [Products], buksan ito at pindutin ang [Archive]. Mawawala sa POS, pero nandiyan pa ang dating benta.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'rpt-expense-read',
      title: ['Where your money goes', 'Saan napupunta ang pera'],
      roles,
      slides: [
        slide(
          'expense-form',
          ['Rent, power, ice', 'Renta, kuryente, yelo'],
          ['In [Reports], open the tab [Expenses].', 'Sa [Reports], buksan ang tab na [Expenses].'],
        ),
        slide(
          'reports-breakdown',
          ['Look at the largest one', 'Tingnan ang pinakamalaki'],
          [
            'Saving a little there helps more than saving on all the small ones.',
            'Mas malaking tulong ang konting tipid doon kaysa tipirin ang lahat ng maliliit.',
          ],
        ),
        slide(
          'expense-form',
          ['It looks too good?', 'Parang ang liit?'],
          [
            'Then something was not written down. Small things from the drawer count, too.',
            'May hindi naitala. Kasama rin ang maliliit na kinuha sa kaha.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'rpt-customer-read',
      title: ['Who comes back', 'Sino ang bumabalik'],
      roles: ['owner'],
      slides: [
        slide(
          'cx-form',
          ['Your regulars feed the shop', 'Suki ang bumubuhay sa tindahan'],
          ['In [Reports], open the tab [Customers].', 'Sa [Reports], buksan ang tab na [Customers].'],
        ),
        slide(
          'cx-loyalty',
          ['New and returning', 'Bago at bumabalik'],
          [
            'Many are new, few return? Greet them by name, and give them points.',
            'Marami ang bago pero kaunti ang bumabalik? Tawagin sila sa pangalan, at bigyan ng points.',
          ],
        ),
        slide(
          'cx-form',
          ['It is empty?', 'Walang laman?'],
          [
            'Only sales with a customer count. Tap [Customer] on the till before they pay.',
            'Benta lang na may customer ang kasama. Pindutin ang [Customer] sa POS bago sila magbayad.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'rpt-branch-read',
      title: ['Compare your branches', 'Ikumpara ang mga branch'],
      roles: ['owner'],
      slides: [
        slide(
          'reports-chart',
          ['Two shops, one page', 'Dalawang tindahan, isang page'],
          ['Open [Reports] and go down to [Branches].', 'Buksan ang [Reports] at bumaba sa [Branches].'],
        ),
        slide(
          'reports-breakdown',
          ['Compare the same days', 'Parehong araw ang ikumpara'],
          [
            'Choose a whole month. A single day can be rain, or a fiesta.',
            'Pumili ng isang buong buwan. Baka umulan o may pista sa isang araw lang.',
          ],
        ),
        slide(
          'reports-chart',
          ['One branch shows too little?', 'Kulang ang isang branch?'],
          [
            'Its till has been offline. Its sales come as soon as it has internet.',
            'Offline ang POS nila. Papasok ang benta kapag may internet na.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'rpt-live-data',
      title: ['Is this figure up to date?', 'Bago ba ang numerong ito?'],
      roles: ['owner'],
      slides: [
        slide(
          'reports-chart',
          ['Your own sales: at once', 'Sarili mong benta: agad-agad'],
          [
            'What this device sells is in [Reports] the moment it is paid, also without internet.',
            'Nasa [Reports] na agad ang benta ng device na ito, kahit walang internet.',
          ],
        ),
        slide(
          'reports-chart',
          ['Other tills: when both are online', 'Ibang POS: kapag parehong online'],
          [
            'Look at the top of Home. While it says [Online], new sales keep coming in.',
            'Tingnan ang itaas ng Home. Habang [Online] ang nakasulat, tuloy-tuloy ang pasok ng benta.',
          ],
        ),
        slide(
          'tx-list',
          ['A sale is missing?', 'May kulang na benta?'],
          [
            'Ask the cashier to open the till while there is internet. It sends by itself.',
            'Ipabukas sa cashier ang POS habang may internet. Kusa itong magpapadala.',
          ],
        ),
      ],
    }),
  ],
};
