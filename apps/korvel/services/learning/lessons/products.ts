import { lesson, slide, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

const roles = ['owner', 'branch_sales_manager'] as const;

const products = stepsOn('/korvel/products');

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
      slides: [
        slide(
          'inv-list',
          ['Take the thing in your hand', 'Hawakan ang paninda'],
          ['Open [Products] and tap [Add product].', 'Buksan ang [Products] at pindutin ang [Add product].'],
        ),
        slide(
          'inv-form',
          ['Name and price are enough', 'Sapat na ang pangalan at presyo'],
          [
            'Write the size, too: “Suka 350 mL”. Then nobody sells the wrong bottle.',
            'Isama ang laki: “Suka 350 mL”. Para hindi magkamali ng bote ang nagbebenta.',
          ],
        ),
        slide(
          'inv-barcode',
          ['How many are there?', 'Ilan ang nandiyan?'],
          [
            'Type the number under [Opening Stock] and tap [Save product]. It is on the till at once.',
            'I-type ang bilang sa [Opening Stock] at pindutin ang [Save product]. Nasa POS na agad ito.',
          ],
        ),
      ],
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
      slides: [
        slide(
          'inv-list',
          ['Don’t type them all', 'Huwag i-type lahat'],
          [
            'Sardines, noodles, rice: the app knows what most shops sell.',
            'Sardinas, noodles, bigas: alam na ng app ang karaniwang paninda.',
          ],
        ),
        slide(
          'inv-list',
          ['Open the starter shelf', 'Buksan ang panimulang paninda'],
          [
            'In [Products], tap the three dots, then [Starter shelf]. Tick what you have.',
            'Sa [Products], pindutin ang tatlong tuldok, tapos ang [Starter shelf]. I-check ang meron ka.',
          ],
        ),
        slide(
          'inv-form',
          ['Check the prices', 'Tingnan ang presyo'],
          [
            'They are the usual ones, not yours. Tap a product to change its price.',
            'Karaniwang presyo ang nakalagay, hindi ang sa iyo. Pindutin ang produkto para palitan.',
          ],
        ),
      ],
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
      slides: [
        slide(
          'inv-list',
          ['A photo is found faster than a name', 'Mas mabilis makita ang litrato kaysa pangalan'],
          [
            'In [Products], tap the three dots, then [Photos]. Those without one come first.',
            'Sa [Products], pindutin ang tatlong tuldok, tapos ang [Photos]. Mauuna ang wala pang litrato.',
          ],
        ),
        slide(
          'inv-form',
          ['Take it on the shelf', 'Kunan sa estante'],
          [
            'Tap [Take photo]. Go near, until it fills the picture.',
            'Pindutin ang [Take photo]. Lumapit hanggang mapuno ang litrato.',
          ],
        ),
        slide(
          'success',
          ['On to the next one', 'Sunod naman'],
          [
            '[Save Photo & Next] shows the next product. No photo? [Icon] gives it a drawing.',
            'Pindutin ang [Save Photo & Next] para sa susunod. Walang litrato? May drawing sa [Icon].',
          ],
        ),
      ],
    }),
    lesson({
      id: 'inv-bulk-photo-manager',
      title: ['Many photos at once', 'Maraming litrato nang sabay'],
      roles,
      slides: [
        slide(
          'inv-list',
          ['You have them on the phone already?', 'Nasa phone mo na ang mga litrato?'],
          [
            'Name each file after its product, or after its barcode.',
            'Ipangalan ang bawat file sa produkto, o sa barcode nito.',
          ],
        ),
        slide(
          'inv-form',
          ['Choose them all', 'Piliin lahat'],
          [
            'In [Photos], tap [Many at once]. Each finds its product by its name.',
            'Sa [Photos], pindutin ang [Many at once]. Hahanapin ng bawat isa ang produkto nito.',
          ],
        ),
        slide(
          'inv-list',
          ['Some found nothing?', 'May hindi nahanap?'],
          [
            'Their names fit no product, or two of them. Choose those one by one.',
            'Walang katugmang produkto ang pangalan, o dalawa ang katugma. Isa-isahin ang mga iyon.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'inv-photo-storage-sync',
      title: ['Photos on your other phones', 'Mga litrato sa iba mong phone'],
      roles: ['owner'],
      slides: [
        slide(
          'inv-form',
          ['They work without internet', 'Gumagana kahit walang internet'],
          [
            'Take photos in the shop as long as you like. They are kept on this phone first.',
            'Kumuha lang nang kumuha ng litrato sa tindahan. Sa phone na ito muna sila naka-save.',
          ],
        ),
        slide(
          'inv-list',
          ['The other tills get a small one', 'Maliit na kopya sa ibang POS'],
          [
            'Once both are online, the picture shows there as well. It takes little data.',
            'Kapag online na ang dalawa, lalabas din ito roon. Kaunting data lang ang gamit.',
          ],
        ),
        slide(
          'backup-setup',
          ['It doesn’t come?', 'Hindi lumalabas?'],
          [
            'Look at the top of Home on the phone that took it: it must say [Online].',
            'Tingnan ang itaas ng Home sa phone na kumuha: dapat [Online] ang nakasulat.',
          ],
        ),
      ],
    }),
  ],
};
