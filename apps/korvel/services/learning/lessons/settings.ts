import { lesson, slide, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

const settings = stepsOn('/korvel/settings');

export const settingsLessons: LearnModule = {
  id: 'settings',
  label: inBoth('Set up your shop', 'Ayusin ang tindahan'),
  route: '/korvel/settings',
  color: '#475569',
  tutorials: [
    lesson({
      id: 'settings-owner-business',
      title: ['Your name on the receipt', 'Pangalan mo sa resibo'],
      roles: ['owner'],
      slides: [
        slide(
          'settings-owner-business',
          ['What customers take home', 'Inuuwi ito ng customer'],
          ['Open [Settings] and [Store Profile].', 'Buksan ang [Settings] at ang [Store Profile].'],
        ),
        slide(
          'pos-receipt',
          ['The receipt changes as you type', 'Nagbabago ang resibo habang nagta-type'],
          [
            'Enter the name, the address and a number that you answer.',
            'Ilagay ang pangalan, address, at number na sinasagot mo.',
          ],
        ),
        slide(
          'success',
          ['Save it once', 'I-save lang nang isang beses'],
          [
            'All tills of the branch print it so from their next sale.',
            'Ganito na ang ipi-print ng lahat ng POS ng branch sa susunod na benta.',
          ],
        ),
      ],
      steps: [
        settings.use('settings:Business', 'Store Profile', [
          'What stands on the receipt is set here.',
          'Dito inaayos ang nakasulat sa resibo.',
        ]),
        settings.type(
          'Phone',
          'Which number do you answer? Type “0917 555 0100”.',
          'Anong number ang sinasagot mo? I-type ang “0917 555 0100”.',
        ),
        settings.press('Save Changes', 'The next receipt has it.', 'Nasa susunod na resibo na ito.'),
      ],
    }),
    lesson({
      id: 'settings-service-charge',
      title: ['Add a service charge', 'Maglagay ng service charge'],
      roles: ['owner'],
      slides: [
        slide(
          'settings-taxes',
          ['Only if your guests know it', 'Kung alam lang ng mga guest'],
          [
            'Write it on your menu first. Then open [Settings] and [Tax & Service Charge].',
            'Isulat muna sa menu. Tapos buksan ang [Settings] at ang [Tax & Service Charge].',
          ],
        ),
        slide(
          'pos-checkout',
          ['Switch it on', 'I-on ito'],
          [
            'Switch on [Add a service charge] and type how many percent.',
            'I-on ang [Add a service charge] at i-type kung ilang porsiyento.',
          ],
        ),
        slide(
          'pos-receipt',
          ['Try it with one sale', 'Subukan sa isang benta'],
          [
            'It has a line of its own on the receipt. Nobody has to add it up.',
            'May sarili itong linya sa resibo. Walang kailangang magkuwenta.',
          ],
        ),
      ],
      steps: [
        settings.use('settings:Taxes', 'Tax & Service Charge', [
          'Taxes and charges are here.',
          'Nandito ang tax at service charge.',
        ]),
        settings.press('Add a service charge', 'Switch it on.', 'I-on ito.'),
        settings.type('Service charge (%)', 'How much? Type “10”.', 'Magkano? I-type ang “10”.'),
        settings.press(
          'Save Changes',
          'From the next sale on, it is on the receipt.',
          'Nasa resibo na ito sa susunod na benta.',
        ),
      ],
    }),
    lesson({
      id: 'backup-drive',
      title: ['Don’t lose your records', 'Huwag mawalan ng record'],
      roles: ['owner', 'super_admin'],
      slides: [
        slide(
          'backup-setup',
          ['Phones get wet, and stolen', 'Nababasa at nananakaw ang phone'],
          ['Open [Settings] and [Backup & Data].', 'Buksan ang [Settings] at ang [Backup & Data].'],
        ),
        slide(
          'backup-setup',
          ['Keep a copy in Google Drive', 'Magtabi ng kopya sa Google Drive'],
          [
            'Tap [Connect Google Drive] and choose your account. It is not there? Use [Save a backup file], and send the file to yourself.',
            'Pindutin ang [Connect Google Drive] at piliin ang account mo. Wala ito? Gamitin ang [Save a backup file] at ipadala ang file sa sarili mo.',
          ],
        ),
        slide(
          'success',
          ['A new phone?', 'Bagong phone?'],
          [
            'Open the same page there and tap [Restore]. You see what is in it before anything changes.',
            'Buksan ang page na ito roon at pindutin ang [Restore]. Makikita mo muna ang laman bago may magbago.',
          ],
        ),
      ],
    }),
  ],
};
