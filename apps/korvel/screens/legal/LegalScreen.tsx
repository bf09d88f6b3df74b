/*
 * Chooses which of the two legal documents to show, by `type`.
 */
import { KorvelPrivacy } from './KorvelPrivacy';
import { KorvelTerms } from './KorvelTerms';

export function LegalScreen({ type }: { type: 'privacy' | 'terms' }) {
  // Anything but 'privacy' leads to the terms; a third document would need its own branch here,
  // not just a wider type.
  return type === 'privacy' ? <KorvelPrivacy /> : <KorvelTerms />;
}
