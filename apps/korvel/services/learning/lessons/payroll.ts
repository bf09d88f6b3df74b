/*
 * Builds the lesson module on staff, wages and access rights as plain data, put together once when
 * the module loads. Step makers bound to the employees, payroll and roles pages turn a target and
 * its English and Filipino sentences into steps, and each lesson lists those steps in the order
 * the learner follows. Runs of steps that several lessons need are constants, so one edit to them
 * reaches every lesson that uses them. One lesson works out its steps from what the learner may
 * do; the others are fixed lists.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { whetherOnline } from './whetherOnline';

/**
 * Shared by the lessons that a branch manager gets as well as the owner. Those on inviting people
 * and on changing rights write out ['owner'] instead, so adding a role here does not open them to
 * it. The as const keeps the literal names in the type instead of widening them to string[].
 */
const roles = ['owner', 'branch_sales_manager'] as const;

/**
 * The module's route is the payroll page, yet the lessons about one person's record run here. A
 * step belongs to the page its maker was given, so swapping staff for pay or rights changes where
 * the step plays, not just how it reads.
 */
const staff = stepsOn('/korvel/employees');
/**
 * The same path stands again as the route of payrollLessons. They are two separate strings, so a
 * renamed page needs both changed.
 */
const pay = stepsOn('/korvel/payroll');
/**
 * Used just by lessons for the owner: inviting somebody, and changing what a role may do.
 */
const rights = stepsOn('/korvel/roles');

/**
 * One step object that opens the lessons on salary, on a pending invitation and on app access. It
 * has to come first there, because what follows (Edit, “App access”, Terminate) is found in her
 * record. The pay run names “Ana Sample” too, in a step of its own on the payroll page, so a new
 * sample name has to be changed in both places.
 */
const openAna = staff.press('Ana Sample', 'Open her record.', 'Buksan ang record niya.');

/**
 * Makes a step on the release button with its own sentences but a fixed label and hint. The
 * labelled tuple makes the compiler demand exactly two strings, English before Filipino, and the
 * pair goes on to use unchanged. {amount} sits in an ordinary quoted string, so nothing is filled
 * in here: use receives the braces as they are.
 */
const release = (...text: readonly [english: string, filipino: string]) =>
  pay.use('button:Release {amount}', inBoth('Pay them', 'Ibigay ang sahod'), text, [
    'Tap what is lit',
    'Pindutin ang nakailaw',
  ]);

/**
 * The release button comes twice, before and after the payment method, and the order carries the
 * meaning: the first sentence speaks of how much will go out, the last of the payslips that exist
 * afterwards. Swapping the two would promise payslips before anything is paid.
 */
const payOut = [
  release('This is how much goes out.', 'Ganito ang ilalabas mong pera.'),
  pay.see('button:Payment method', 'Cash in an envelope, or by GCash?', 'Cash sa sobre, o sa GCash?'),
  release('After this, each of them has a payslip.', 'Pagkatapos nito, may payslip na ang bawat isa.'),
];

/** Leads to what a branch manager may do. */
const rightsOfManager = [
  rights.press('Branch Manager', 'Whose rights? Tap the role.', 'Kaninong role? Pindutin.'),
  rights.press(
    'Edit Role',
    'Nothing changes by accident: this unlocks it.',
    'Para walang mapalitan nang hindi sinasadya: buksan muna ito.',
  ),
];

/**
 * The lessons on permissions and on visibility share rightsOfManager, which unlocks the role
 * before a right is tapped, and both end with “Save permissions”. Between them, the same kind of
 * press means opposite things: in the first the tap grants a right, in the second it takes one
 * away, and only the sentences tell the learner which.
 */
export const payrollLessons: LearnModule = {
  id: 'payroll',
  label: inBoth('Staff and pay', 'Mga tauhan at sahod'),
  route: '/korvel/payroll',
  color: '#0369A1',
  tutorials: [
    lesson({
      id: 'payroll-run',
      title: ['Pay your staff', 'Magpasahod'],
      roles,
      // The permission decides here, not the role: owner and manager both get this lesson, and a
      // manager who holds payroll.approve is led through paying out as well. Without it the spread
      // of an empty list adds nothing, and the lesson has 3 steps, ending with “Close”; with it
      // there are 3 + 3 = 6. The unused first parameter is the edition, named _ because it has to
      // be there for may to come second.
      steps: (_, may) => [
        pay.see(
          'tab:Pay run',
          'It has added up everybody’s days already.',
          'Nasuma na rito ang araw ng lahat.',
        ),
        pay.press(
          'Ana Sample',
          'Look at one of them: each day, what was added and what was taken off.',
          'Silipin ang isa: ang bawat araw, ang dagdag, at ang kaltas.',
        ),
        pay.press('Close', 'All is right.', 'Tama lahat.'),
        // Managers look through the pay, and the owner hands it out.
        ...(may('payroll.approve') ? payOut : []),
      ],
    }),
    lesson({
      id: 'payroll-add',
      title: ['Add somebody who works for you', 'Magdagdag ng tauhan'],
      roles,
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
      steps: [
        openAna,
        staff.press('Edit', 'She gets a raise.', 'Tataasan ang sahod niya.'),
        staff.press(
          'Next',
          'First comes who she is, then her pay.',
          'Una ang pangalan niya, sunod ang sahod.',
        ),
        staff.see('button:By the day', 'By the day, the hour or the month.', 'Arawan, per oras, o buwanan.'),
        staff.see(
          'field:Base rate',
          'Change it on the day that the raise begins. What was paid before stays as it was.',
          'Palitan sa araw na magsisimula ang taas. Hindi magagalaw ang mga naibigay na.',
        ),
        staff.see(
          'Payday',
          'Without a payday, nobody is in the pay run.',
          'Kung walang araw ng suweldo, wala siya sa pasahod.',
        ),
      ],
    }),
    lesson({
      id: 'payroll-invite',
      title: ['Let somebody use their own phone', 'Ipagamit ang sarili niyang phone'],
      roles: ['owner'],
      steps: [
        rights.tab('Access', 'Who gets in, and how.', 'Sino ang nakakapasok, at paano.'),
        rights.press(
          '+ Invite User',
          'For people whom you trust alone.',
          'Para lang sa pinagkakatiwalaan mo.',
        ),
        rights.see(
          'button:Employee',
          'Choose the person. A cashier sells, and sees no profit.',
          'Piliin ang tauhan. Ang cashier ay nagbebenta, pero hindi nakikita ang kita.',
        ),
        rights.see(
          'field:Email',
          'They get a link by email. You can end it at any time.',
          'May darating na link sa email niya. Puwede mo itong tapusin kahit kailan.',
        ),
      ],
    }),
    lesson({
      id: 'payroll-pending-invite',
      title: ['The invitation was not accepted', 'Hindi pa tinatanggap ang imbitasyon'],
      roles,
      steps: [
        openAna,
        staff.see(
          'App access',
          'They say that nothing came? Ask them to look under Spam. The owner can send it once more, under “Roles”.',
          'Wala raw natanggap? Ipatingin ang Spam sa email. Maipapadala ulit ito ng may-ari, sa “Mga role”.',
        ),
      ],
    }),
    lesson({
      id: 'payroll-user-link',
      title: ['One person, one record', 'Isang tao, isang record'],
      roles,
      steps: [
        openAna,
        staff.see(
          'App access',
          'Will she sell, too? Switch it on here. Don’t add her again: her sales would stand with one, and her hours with the other.',
          'Magbebenta rin ba siya? Dito i-on. Huwag na siyang idagdag ulit: nasa isa ang benta niya, at nasa isa naman ang oras.',
        ),
        staff.see(
          'button:Terminate',
          'She is there twice already? Pay what is due on one of them, then end that one here.',
          'Dalawa na ang pangalan niya? Bayaran muna ang natitira sa isa, tapos tapusin iyon dito.',
        ),
      ],
    }),
    lesson({
      id: 'payroll-permissions',
      title: ['Who may pay out wages', 'Sino ang puwedeng magpasahod'],
      roles: ['owner'],
      steps: [
        ...rightsOfManager,
        rights.press(
          'Approve the payroll',
          'This lets somebody hand out money: all with this role, so think of each of them.',
          'Ito ang nagpapahintulot na magpasahod: sa lahat ng may ganitong role, kaya isipin muna ang bawat isa.',
        ),
        rights.press('Save permissions', 'It holds from now on.', 'Susundin na ito mula ngayon.'),
      ],
    }),
    lesson({
      id: 'payroll-visibility',
      title: ['Who sees what others earn', 'Sino ang nakakakita ng sahod ng iba'],
      roles: ['owner'],
      steps: [
        ...rightsOfManager,
        rights.press(
          'See staff and their pay',
          'Wages make people talk. Whoever has this sees everybody’s: take it away.',
          'Pinag-uusapan ang sahod. Nakikita ng may ganito ang sa lahat: alisin ito.',
        ),
        rights.press(
          'Save permissions',
          'Their own payslip you can still print for them.',
          'Puwede mo pa ring i-print ang sarili niyang payslip.',
        ),
      ],
    }),
    lesson({
      id: 'payroll-branch-offline',
      title: ['Payday without internet', 'Araw ng suweldo, walang internet'],
      roles,
      steps: [
        pay.see(
          'tab:Pay run',
          'You can pay all the same: the hours that were clocked on this device are here.',
          'Puwede ka pa ring magpasahod: nandito ang mga oras na na-time in sa device na ito.',
        ),
        whetherOnline(
          'Somebody worked in the other branch? Their hours come once this is green. Then the app hands out only the rest.',
          'Nagtrabaho siya sa kabilang branch? Papasok ang oras niya kapag berde na ito. Ang kulang na lang ang ibibigay ng app.',
        ),
      ],
    }),
  ],
};
