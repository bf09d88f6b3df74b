import { lesson, slide, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

const roles = ['owner', 'branch_sales_manager'] as const;

const staff = stepsOn('/korvel/employees');

export const payrollLessons: LearnModule = {
  id: 'payroll',
  label: inBoth('Staff and pay', 'Mga tauhan at sahod'),
  route: '/korvel/payroll',
  color: '#0369A1',
  tutorials: [
    lesson({
      id: 'payroll-add',
      title: ['Add somebody who works for you', 'Magdagdag ng tauhan'],
      roles,
      slides: [
        slide(
          'payroll-form',
          ['A new face in the shop', 'May bagong kasama'],
          [
            'Open [Employees & Payroll], the tab [Employees], and tap [Add employee].',
            'Buksan ang [Employees & Payroll], ang tab na [Employees], at pindutin ang [Add employee].',
          ],
        ),
        slide(
          'payroll-form',
          ['Begin with the name', 'Simulan sa pangalan'],
          [
            'Only the name has to be there. You can tap [Save] and fill in the rest tomorrow.',
            'Pangalan lang ang kailangan. Puwede nang pindutin ang [Save] at bukas na punan ang iba.',
          ],
        ),
        slide(
          'roles-grid',
          ['Will they sell, too?', 'Magbebenta rin ba siya?'],
          [
            'Switch on [App access] and give them a PIN. Then each sale says who made it.',
            'I-on ang [App access] at bigyan siya ng PIN. Makikita sa bawat benta kung sino ang nagbenta.',
          ],
        ),
      ],
      steps: [
        staff.press(
          'Add employee',
          'Somebody begins to work for you.',
          'May magsisimulang magtrabaho sa iyo.',
        ),
        staff.type('Full name', 'Type “Jun Santos”.', 'I-type ang “Jun Santos”.'),
        staff.press('Save', 'Wage and hours can wait until tomorrow.', 'Bukas na ang sahod at oras niya.'),
      ],
    }),
    lesson({
      id: 'payroll-salary-setup',
      title: ['Set what somebody earns', 'Ilagay ang sahod ng tauhan'],
      roles,
      slides: [
        slide(
          'payroll-form',
          ['By the day, the hour or the month', 'Arawan, per oras, o buwanan'],
          [
            'Open the person and tap [Edit]. Their wage is in the step [Pay].',
            'Buksan ang tauhan at pindutin ang [Edit]. Nasa hakbang na [Pay] ang sahod niya.',
          ],
        ),
        slide(
          'payroll-form',
          ['When is payday?', 'Kailan ang suweldo?'],
          [
            'Without a payday, nobody is in the pay run. The app points out who has none.',
            'Kung walang araw ng suweldo, wala siya sa pasahod. Ituturo ng app kung sino ang wala pa.',
          ],
        ),
        slide(
          'payroll-slip',
          ['A raise?', 'Tinaasan ang sahod?'],
          [
            'Change it on the day it begins. What was paid before stays as it was.',
            'Palitan sa araw na magsisimula ito. Hindi magagalaw ang mga naibigay na.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'payroll-run',
      title: ['Pay your staff', 'Magpasahod'],
      roles,
      slides: [
        slide(
          'payroll-run',
          ['The hours are there already', 'Nandiyan na ang oras nila'],
          [
            'Open [Employees & Payroll]. The tab [Pay run] has added up everybody’s days.',
            'Buksan ang [Employees & Payroll]. Nasuma na sa tab na [Pay run] ang araw ng lahat.',
          ],
        ),
        slide(
          'payroll-run',
          ['Some have to wait?', 'May kailangang ayusin?'],
          [
            'Somebody forgot to clock out. Tap [Correct], enter the time, and they are ready.',
            'May nakalimot mag-time out. Pindutin ang [Correct], ilagay ang oras, at puwede na siya.',
          ],
        ),
        slide(
          'payroll-slip',
          ['Look at one of them', 'Silipin ang isa'],
          [
            'Tap a name to see each day, what was added and what was taken off.',
            'Pindutin ang pangalan para makita ang bawat araw, ang dagdag, at ang kaltas.',
          ],
        ),
        slide(
          'success',
          ['Hand out the pay', 'Ibigay ang sahod'],
          [
            'The button at the bottom says how much goes out. It asks once more, then makes the payslips.',
            'Nakasulat sa button sa ibaba kung magkano ang ilalabas. Magtatanong muna ito, tapos gagawa ng payslip.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'payroll-invite',
      title: ['Let somebody use their own phone', 'Ipagamit ang sarili niyang phone'],
      roles: ['owner'],
      slides: [
        slide(
          'auth-invite',
          ['For people whom you trust alone', 'Para sa pinagkakatiwalaan mo'],
          [
            'Open the person in [Employees] and tap [Invite to use their own phone].',
            'Buksan ang tauhan sa [Employees] at pindutin ang [Invite to use their own phone].',
          ],
        ),
        slide(
          'cx-form',
          ['Enter their email', 'Ilagay ang email niya'],
          [
            'They get a link. Not by email? Tap [Share] and send it by Messenger.',
            'May darating na link sa kanya. Ayaw sa email? Pindutin ang [Share] at ipadala sa Messenger.',
          ],
        ),
        slide(
          'roles-grid',
          ['They see only what you allow', 'Makikita lang ang pinayagan mo'],
          [
            'A cashier sells, and sees no profit. You can end it at any time.',
            'Ang cashier ay nagbebenta, pero hindi nakikita ang kita. Puwede mo itong tapusin kahit kailan.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'payroll-pending-invite',
      title: ['The invitation was not accepted', 'Hindi pa tinatanggap ang imbitasyon'],
      roles,
      slides: [
        slide(
          'auth-invite',
          ['They say that nothing came', 'Wala raw natanggap'],
          [
            'Ask them to look under Spam. Most are there.',
            'Ipatingin ang Spam sa email niya. Madalas nandoon.',
          ],
        ),
        slide(
          'auth-invite',
          ['Send it once more', 'Ipadala ulit'],
          [
            'The owner opens [Roles] and the tab [Access], and taps [Resend] or [Share] beside the name.',
            'Bubuksan ng may-ari ang [Roles] at ang tab na [Access], at pipindutin ang [Resend] o [Share] sa tabi ng pangalan.',
          ],
        ),
        slide(
          'auth-login',
          ['They can work meanwhile', 'Puwede na siyang magtrabaho'],
          [
            'On the till of the shop, their PIN is enough. It needs no invitation.',
            'Sa POS ng tindahan, PIN lang ang kailangan. Hindi na kailangan ng imbitasyon.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'payroll-user-link',
      title: ['One person, one record', 'Isang tao, isang record'],
      roles,
      slides: [
        slide(
          'payroll-form',
          ['Is somebody there twice?', 'Dalawa ba ang pangalan niya?'],
          [
            'Then their sales stand with one, and their hours with the other.',
            'Nasa isa ang benta niya, at nasa isa naman ang oras.',
          ],
        ),
        slide(
          'roles-grid',
          ['Give access to whom you already have', 'Sa nasa listahan na ibigay ang access'],
          [
            'Open the person in [Employees] and switch on [App access]. Don’t add them again.',
            'Buksan siya sa [Employees] at i-on ang [App access]. Huwag na siyang idagdag ulit.',
          ],
        ),
        slide(
          'payroll-run',
          ['It happened already?', 'Nangyari na?'],
          [
            'Keep the one with the hours. Pay what is due on the other, and then tap [Terminate] there.',
            'Itira ang may oras. Bayaran muna ang natitira sa isa, tapos pindutin doon ang [Terminate].',
          ],
        ),
      ],
    }),
    lesson({
      id: 'payroll-permissions',
      title: ['Who may pay out wages', 'Sino ang puwedeng magpasahod'],
      roles: ['owner'],
      slides: [
        slide(
          'roles-grid',
          ['You, unless you say otherwise', 'Ikaw, maliban kung pumayag ka'],
          [
            'Open [Roles] and tap the role, for example “Branch Manager”.',
            'Buksan ang [Roles] at pindutin ang role, halimbawa “Branch Manager”.',
          ],
        ),
        slide(
          'roles-grid',
          ['Look under “Staff”', 'Hanapin ang tungkol sa staff'],
          [
            'Tap [Edit Role]. [Approve the payroll] is what lets somebody hand out money.',
            'Pindutin ang [Edit Role]. [Approve the payroll] ang nagpapahintulot na magpasahod.',
          ],
        ),
        slide(
          'success',
          ['Save it', 'I-save ito'],
          [
            'Tap [Save permissions]. All with this role have it from now on, so think of each of them.',
            'Pindutin ang [Save permissions]. Magagawa na ito ng lahat ng may ganitong role, kaya isipin muna ang bawat isa.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'payroll-visibility',
      title: ['Who sees what others earn', 'Sino ang nakakakita ng sahod ng iba'],
      roles: ['owner'],
      slides: [
        slide(
          'payroll-slip',
          ['Wages make people talk', 'Pinag-uusapan ang sahod'],
          [
            'A cashier sees nobody’s pay. Who has [See staff and their pay] sees everybody’s.',
            'Walang nakikitang sahod ang cashier. Nakikita ang sa lahat ng may [See staff and their pay].',
          ],
        ),
        slide(
          'roles-grid',
          ['Take it away', 'Alisin ito'],
          [
            'In [Roles], tap the role, then [Edit Role], and take the tick off.',
            'Sa [Roles], pindutin ang role, tapos ang [Edit Role], at alisin ang check.',
          ],
        ),
        slide(
          'payroll-slip',
          ['Give them their own payslip', 'Ibigay ang sarili nilang payslip'],
          [
            'In the tab [Payslips], open theirs and print it, or send it.',
            'Sa tab na [Payslips], buksan ang sa kanya at i-print o ipadala.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'payroll-branch-offline',
      title: ['Payday without internet', 'Araw ng suweldo, walang internet'],
      roles,
      slides: [
        slide(
          'payroll-run',
          ['You can pay all the same', 'Puwede ka pa ring magpasahod'],
          [
            'The hours that were clocked on this device are here. [Pay run] works as always.',
            'Nandito ang mga oras na na-time in sa device na ito. Gumagana pa rin ang [Pay run].',
          ],
        ),
        slide(
          'payroll-run',
          ['Somebody worked in the other branch?', 'Nagtrabaho siya sa kabilang branch?'],
          [
            'Those hours may not have arrived. Wait until Home says [Online], or ask the branch.',
            'Baka hindi pa dumating ang oras na iyon. Hintaying [Online] ang Home, o tanungin ang branch.',
          ],
        ),
        slide(
          'payroll-slip',
          ['Paid too little?', 'Kulang ang naibigay?'],
          [
            'When the hours come in, the app points it out. [Revise] hands out only the rest.',
            'Kapag pumasok ang oras, sasabihin ng app. Ang kulang na lang ang ibibigay ng [Revise].',
          ],
        ),
      ],
    }),
  ],
};
