/*
 * Builds the lessons on adding products and giving them photos. The steps come from one maker
 * bound to the products page, except for a closing one about the connection, which is shared with
 * other modules. Lessons on photos begin with the same way through the menu and then part. No
 * lesson here depends on the edition or on permissions: the steps are fixed lists, made when the
 * module loads.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { whetherOnline } from './whetherOnline';

/**
 * Used by the lessons open to both roles. The one on photos reaching other phones names the owner
 * alone, so it is not touched by a change here.
 */
const roles = ['owner', 'branch_sales_manager'] as const;

/**
 * The path is repeated as the module's route below, and the two have to stay the same for the
 * lessons to play on the page that the module names.
 */
const products = stepsOn('/korvel/products');

/**
 * “Photos” is behind the three dots, so “More” has to be pressed first. The lesson on the starter
 * shelf has its own copy of the “More” step, because it goes on to another entry; new wording here
 * has to be carried over there by hand.
 */
const openPhotos = [
  products.press(
    'More',
    'What isn’t needed each day is behind the three dots.',
    'Nasa tatlong tuldok ang hindi araw-araw na ginagamit.',
  ),
  products.press(
    'Photos',
    'A photo is found faster than a name.',
    'Mas mabilis makita ang litrato kaysa pangalan.',
  ),
];

/**
 * In the lesson on adding a product, name and price come before saving, as the last sentence tells
 * the learner that the product can now be sold. The label “Save product” is a single string where
 * the steps above it pass inBoth, so it reads the same in both languages, and that step gives no
 * hint of its own.
 */
export const productLessons: LearnModule = {
  id: 'products',
  label: inBoth('Products and photos', 'Mga produkto at litrato'),
  route: '/korvel/products',
  color: '#7C3AED',
  tutorials: [
    lesson({
      id: 'inv-add',
      title: ['Add a product', 'Magdagdag ng produkto'],
      roles,
      steps: [
        products.press('Add product', 'You bought something new to sell.', 'May bago kang ibebenta.'),
        products.use(
          'product:name',
          inBoth('Name', 'Pangalan'),
          ['What is it? Type “Suka 350 mL”.', 'Ano ito? I-type ang “Suka 350 mL”.'],
          ['Type it here', 'I-type dito'],
        ),
        products.use(
          'product:price',
          inBoth('Price', 'Presyo'),
          ['What does one cost? Type “12”.', 'Magkano ang isa? I-type ang “12”.'],
          ['Type it here', 'I-type dito'],
        ),
        products.use('product:save', 'Save product', [
          'Save it, and it can be sold.',
          'I-save, at puwede na itong ibenta.',
        ]),
      ],
    }),
    lesson({
      id: 'inv-suggested-add',
      title: ['Fill your shelf in one minute', 'Punuin ang tindahan sa isang minuto'],
      roles,
      steps: [
        products.press(
          'More',
          'What isn’t needed each day is behind the three dots.',
          'Nasa tatlong tuldok ang hindi araw-araw na ginagamit.',
        ),
        products.press('Starter shelf', 'It has what most shops sell.', 'Nandito ang karaniwang paninda.'),
      ],
    }),
    lesson({
      id: 'inv-product-photos',
      title: ['Give a product its photo', 'Lagyan ng litrato ang produkto'],
      roles,
      steps: [
        ...openPhotos,
        products.see(
          'button:Take photo',
          'Go near, until it fills the picture. Then comes the next product.',
          'Lumapit hanggang mapuno ang litrato. Tapos ang susunod na produkto.',
        ),
        products.see(
          'button:Icon',
          'No photo? This gives it a drawing.',
          'Walang litrato? May drawing dito.',
        ),
      ],
    }),
    lesson({
      id: 'inv-bulk-photo-manager',
      title: ['Many photos at once', 'Maraming litrato nang sabay'],
      roles,
      steps: [
        ...openPhotos,
        products.see(
          'button:Many at once',
          'You have them on the phone already? Name each file after its product, or its barcode, and choose them all.',
          'Nasa phone mo na ang mga litrato? Ipangalan ang bawat file sa produkto o barcode nito, at piliin lahat.',
        ),
        products.show(
          'list:first',
          ['One by one', 'Isa-isa'],
          'Some found nothing? Give those their photo one by one.',
          'May hindi nahanap? Isa-isahin ang mga iyon.',
        ),
      ],
    }),
    lesson({
      id: 'inv-photo-storage-sync',
      title: ['Photos on your other phones', 'Mga litrato sa iba mong phone'],
      roles: ['owner'],
      steps: [
        ...openPhotos,
        products.see(
          'button:Take photo',
          'Take as many as you like, also without internet: they are kept on this phone first.',
          'Kumuha lang nang kumuha, kahit walang internet: sa phone na ito muna sila naka-save.',
        ),
        whetherOnline(
          'Once both phones are online, the picture shows on the other one, too.',
          'Kapag online na ang dalawang phone, lalabas din sa isa ang litrato.',
        ),
      ],
    }),
  ],
};
