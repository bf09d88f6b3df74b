import { useEffect, useState } from 'react';
import type { KitchenCard } from '@/apps/korvel/services/preparation/kitchenCards';

const HANDS_OFF_MS = 4000;

export interface WallCard {
  card: KitchenCard;
  /** The card before anybody's hand came near: what was done by then takes less room. */
  before?: KitchenCard;
  /** It keeps its place until the hand is gone. What was finished can be taken back. */
  isGone: boolean;
}

/**
 * The cards of the wall. While somebody presses, nothing moves: what is finished stays in its place, what shrinks does so later,
 * and what is new comes behind all others.
 */
export function useWall(cards: readonly KitchenCard[], isActing: boolean) {
  const [touched, setTouched] = useState(0);
  const [calm, setCalm] = useState(cards);
  if (touched === 0 && calm !== cards) setCalm(cards);

  // Some presses are made in a menu over the wall.
  useEffect(() => {
    if (isActing) setTouched(Date.now());
  }, [isActing]);

  useEffect(() => {
    if (touched === 0) return;
    const timer = setTimeout(() => setTouched(0), HANDS_OFF_MS);
    return () => clearTimeout(timer);
  }, [touched]);

  const live = new Map(cards.map((card) => [card.id, card]));
  const known = new Set(calm.map(({ id }) => id));
  const wall: WallCard[] = [
    ...calm.map((before) => ({
      card: live.get(before.id) ?? before,
      before,
      isGone: !live.has(before.id),
    })),
    ...cards.filter(({ id }) => !known.has(id)).map((card) => ({ card, isGone: false })),
  ];
  return { wall, isTouched: touched > 0, touch: () => setTouched(Date.now()) };
}
