import { newUuid } from '@/platform/values/newUuid';
import { customers, type Moment, oneOf, pesos, type Thing, upTo } from './month';
import { noteSale, oneShareOf, payFor, returnAhead, type SoldLine, soldOn, voidReceipt } from './sales';
import { add, less, type Sums } from './tally';

interface Party extends Thing {
  kind: 'party';
  id: string;
  guests: number;
  /** Centavos a guest. */
  price: number;
  /** The price for all guests. */
  cake: number;
  paid: number;
  /** The guests whose food a receipt has named, and the money that was told with it. */
  fed: number;
  told: number;
  /** On which days receipts have named how many of them. */
  meals: Array<{ day: string; quantity: number }>;
}

const eaten = ({ price }: Party, quantity: number): SoldLine => ({
  id: 'lumpia',
  quantity,
  amount: quantity * price,
  stock: {},
});

/** Fewer eat than receipts have named: those of the last are not sold any more. */
function feedOnly(party: Party, guests: number): Sums {
  const off: Sums[] = [];
  for (const meal of party.meals.toReversed()) {
    const quantity = Math.min(meal.quantity, Math.max(0, party.fed - guests));
    meal.quantity -= quantity;
    party.fed -= quantity;
    off.push(less(soldOn(meal.day, eaten(party, quantity))));
  }
  return add(...off);
}

/** The money owed for parties is in one sum with what is owed at tables. */
const owed = (amount: number): Sums => ({ 'owed at tables': amount });
const costOf = ({ guests, price, cake }: Party) => guests * price + cake;
const refOf = ({ month }: Moment, { id: orderId }: Party) => ({ ...month.branch, orderId });

export async function bookParty(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const host = oneOf(customers, random);
  const id = newUuid();
  const party: Party = {
    kind: 'party',
    id,
    guests: 10 + upTo(90, random),
    price: 15_000 + upTo(100, random) * 25,
    cake: random() < 0.5 ? 150_050 : 0,
    paid: 0,
    fed: 0,
    told: 0,
    meals: [],
  };
  const { guests: pax, price, cake } = party;
  const eventDate = new Date(Date.now() + upTo(20, random) * 86_400_000).toISOString().slice(0, 10);
  await own.cateringWorkspaceService.create({
    ...month.branch,
    id,
    vertical: month.trade.vertical,
    details: { customerId: host?.id, customerName: host?.name, eventDate, pax, pricePerPax: pesos(price) },
    additionalFees: cake > 0 ? [{ id: 'cake', label: 'Cake', mode: 'overall', amount: pesos(cake) }] : [],
    menuSelections: [{ catalogItemId: 'lumpia', productId: 'lumpia', name: 'Lumpia' }],
  });
  month.keep(moment, party);
  month.note(moment, owed(costOf(party)));
}

/** More come, or fewer, and never so few that money would have to go back. */
export async function countGuests(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const party = month.pick<Party>(moment, 'party');
  if (!party) return bookParty(moment);
  const before = costOf(party);
  const fewest = Math.max(1, Math.ceil((party.paid - party.cake) / party.price));
  party.guests = Math.max(fewest, party.guests + upTo(20, random) - 10);
  await own.cateringWorkspaceService.reviseBooking({
    ...refOf(moment, party),
    details: { pax: party.guests },
  });
  month.note(moment, owed(costOf(party) - before), feedOnly(party, party.guests));
  month.changed(party, moment);
}

/**
 * Takes a part of a party's price. It earns no points: money that was paid ahead may go back. What pays the rest names what is eaten.
 */
export async function payForParty(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const left = (party: Party) => costOf(party) - party.paid;
  const party = month.pick<Party>(moment, 'party', (each) => left(each) > 0);
  if (!party) return bookParty(moment);
  const share = random() < 0.4 ? left(party) : upTo(left(party), random);
  const { payment, paid } = payFor(moment, share);
  const part = { share: pesos(share), key: newUuid(), payment };
  const sale = await own.payPart(refOf(moment, party), part, month.place);
  const isMore = party.paid + share > party.told || party.guests > party.fed;
  const isLast = share === left(party) && isMore;
  const quantity = isLast ? Math.max(0, party.guests - party.fed) : 0;
  const lines = quantity > 0 ? [eaten(party, quantity)] : [];
  noteSale(moment, sale, { total: share, paid, lines, ofOrder: party.id });
  month.note(moment, owed(-share));
  party.paid += share;
  party.fed += quantity;
  party.meals.push({ day: moment.day, quantity });
  if (isLast) party.told = party.paid;
  month.changed(party, moment);
}

/** Takes back a deposit that was somebody else's, or of which the host needs some back. */
export async function takeBackDeposit(moment: Moment): Promise<void> {
  const { month, random } = moment;
  const party = month.pick<Party>(moment, 'party', ({ paid }) => paid > 0);
  const receipt = party && oneShareOf(moment, party);
  if (!party || !receipt) return payForParty(moment);
  const isVoid = random() < 0.5;
  const amount = isVoid ? receipt.total : await returnAhead(moment, receipt);
  if (isVoid) await voidReceipt(moment, receipt);
  month.note(moment, owed(amount));
  party.paid -= amount;
  month.changed(party, moment);
}

/** The deposit stays with the shop. */
export async function callOffParty(moment: Moment): Promise<void> {
  const { own, month } = moment;
  const party = month.pick<Party>(moment, 'party');
  if (!party) return countGuests(moment);
  await own.cateringWorkspaceService.voidBooking({ ...refOf(moment, party), reason: 'Rain' });
  if (party.paid > 0) await own.verticalPosService.keepPaid(refOf(moment, party));
  month.note(moment, owed(party.paid - costOf(party)), feedOnly(party, 0));
  month.end(party);
}
