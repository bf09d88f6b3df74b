import { askCloud } from '@/apps/public/kit/cloud';
import { recall, remember } from '@/apps/public/kit/memory';
import { newPass } from './customerCard';

/** A card that somebody asked for by a shop's poster, on this phone. */
export interface KeptCard {
  pass: string;
  name: string;
  /** The card was seen in the cloud. Absent: the answer may have got lost, or the question. */
  isThere?: boolean;
}

/** A family shares a phone. */
const MOST = 5;
const keyOf = (portal: string) => `korvel.rewards.cards.${portal}`;

const keptCards = (portal: string): KeptCard[] =>
  [recall<KeptCard | KeptCard[]>(keyOf(portal))]
    .flat()
    .filter((card): card is KeptCard => Boolean(card && 'pass' in card && 'name' in card));

/** Keeps a card before it is asked for: whoever loses the answer and the page finds the card all the same. */
export function keepCard(portal: string, card: KeptCard): void {
  const others = keptCards(portal).filter(({ pass }) => pass !== card.pass);
  remember(keyOf(portal), [card, ...others].slice(0, MOST));
}

/** Finds the cards that open. One that the shop has deleted since is forgotten. */
export async function findCards(portal: string): Promise<KeptCard[]> {
  const found = await Promise.all(
    keptCards(portal).map(async (card) => {
      const seen = await askCloud('korvel_public_loyalty_lookup', { p_public_token: card.pass });
      return seen ? { ...card, isThere: true } : card.isThere ? [] : card;
    }),
  );
  const cards = found.flat();
  remember(keyOf(portal), cards);
  return cards.filter(({ isThere }) => isThere);
}

/** The one that the same person has asked for already, or a new one. */
export const passFor = (portal: string, name: string): string =>
  keptCards(portal).find((card) => !card.isThere && card.name === name)?.pass ?? newPass();
