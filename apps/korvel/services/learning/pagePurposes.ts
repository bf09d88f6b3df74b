import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { inBoth } from '@/platform/values/inBoth';

const PURPOSES: Readonly<Partial<Record<string, string>>> = {
  '/korvel/pos': inBoth(
    'Here you sell: choose what the customer buys, and take the money.',
    'Dito ka nagbebenta: piliin ang binili ng customer, at kunin ang bayad.',
  ),
  '/korvel/pos?workspace=tables': inBoth(
    'Orders that are not finished or not paid yet wait here.',
    'Nandito ang mga order na hindi pa tapos o hindi pa bayad.',
  ),
  '/korvel/pos?workspace=tables&parkedTab=unbilled': inBoth(
    'Here you see which tables have ordered, and who still has to pay.',
    'Dito mo makikita kung aling mesa ang may order, at sino ang hindi pa bayad.',
  ),
  '/korvel/transactions': inBoth(
    'Every sale is kept here. Find one to print it again or to take it back.',
    'Nandito ang lahat ng benta. Hanapin dito kung may ipi-print ulit o ibabalik.',
  ),
  '/korvel/inventory': inBoth(
    'Here you see how much is left, and what runs out soon.',
    'Dito mo makikita kung ilan pa ang natitira, at alin ang paubos na.',
  ),
  '/korvel/purchase-orders': inBoth(
    'Here you list what to buy from suppliers, and count it when it arrives.',
    'Dito mo inililista ang bibilhin sa supplier, at binibilang pagdating.',
  ),
  '/korvel/customers': inBoth(
    'The people who buy from you: their names, numbers and points.',
    'Ang mga suki mo: pangalan, number, at points nila.',
  ),
  '/korvel/bills': inBoth(
    'Rent, power and water: here you see what is due, and when.',
    'Renta, kuryente, at tubig: dito mo makikita kung alin ang babayaran, at kailan.',
  ),
  '/korvel/expenses': inBoth(
    'Write down here what you spend for the shop, also small things.',
    'Isulat dito ang ginagastos mo sa tindahan, kahit maliit.',
  ),
  '/korvel/cash': inBoth(
    'Here you see how much money should be in the drawer, and count it at closing.',
    'Dito mo makikita kung magkano dapat ang laman ng kaha, at bibilangin pagsara.',
  ),
  '/korvel/credit': inBoth(
    'Who has not paid yet, how much they owe, and since when.',
    'Sino ang may utang, magkano, at mula kailan.',
  ),
  '/korvel/payroll': inBoth('Your staff, and what you pay them.', 'Ang mga tauhan mo, at ang sahod nila.'),
  '/korvel/reports': inBoth(
    'Here you see how much you sold, and how much of it you earned.',
    'Dito mo makikita kung magkano ang benta, at magkano ang kinita.',
  ),
  '/korvel/timeline': inBoth(
    'Who did what, and when: look here if something seems wrong.',
    'Sino ang gumawa ng ano, at kailan: dito titingin kapag may kakaiba.',
  ),
  '/korvel/attendance': inBoth(
    'Here people clock in when they come, and clock out when they go.',
    'Dito nagta-time in ang mga tauhan pagdating, at nagta-time out pag-uwi.',
  ),
  '/korvel/accessories': inBoth(
    'Connect a receipt printer, a scanner or a cash drawer here.',
    'Dito ikinokonekta ang printer ng resibo, scanner, o cash drawer.',
  ),
  '/korvel/roles': inBoth(
    'Here you decide what each of your staff may open.',
    'Dito mo pinipili kung ano ang puwedeng buksan ng bawat tauhan.',
  ),
  '/korvel/settings': inBoth(
    'The name on your receipts, ways to pay, backups: all of it is set here.',
    'Pangalan sa resibo, paraan ng pagbabayad, backup: dito inaayos lahat.',
  ),
  '/korvel/learning-center': inBoth(
    'Whenever you are stuck: lessons and help are here.',
    'Kapag may hindi ka alam: nandito ang mga aralin at tulong.',
  ),
  '/korvel/operations': inBoth(
    'The work of today: what is still to be done, and what is ready.',
    'Ang trabaho ngayong araw: ano pa ang gagawin, at ano ang tapos na.',
  ),
  '/korvel/clinic': inBoth(
    'Your patients, with everything that was written about each visit.',
    'Ang mga pasyente mo, at ang lahat ng naisulat sa bawat punta nila.',
  ),
  '/korvel/clinic-appointments': inBoth(
    'Who comes today, and who is waiting now.',
    'Sino ang darating ngayong araw, at sino ang naghihintay na.',
  ),
  '/korvel/clinic-services': inBoth(
    'What you offer, what it costs, and who does it.',
    'Ano ang mga serbisyo mo, magkano, at sino ang gumagawa.',
  ),
  '/korvel/salon': inBoth(
    'What you offer, what it costs, and what is used up for it.',
    'Ano ang mga serbisyo mo, magkano, at ano ang nagagamit dito.',
  ),
};

/** Says what there is to find on a page, for somebody who has never seen it. */
export const purposeOf = (route: string): string | undefined =>
  PURPOSES[route] ?? PURPOSES[cleanKorvelRoute(route)];
