import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';

const UNNAMED = 'A patient';

/**
 * The customer's name in the trail. Everybody who works in the branch may read it, and in a clinic a name
 * says that somebody is treated there: who it was, the entry's ids tell those who see the patient.
 */
export const nameInTrail = (
  { customerName }: Pick<Customer, 'customerName'>,
  { businessVertical }: Pick<KorvelSession, 'businessVertical'>,
): string => (getBusinessVertical(businessVertical).hasPatients ? UNNAMED : customerName);

/** The name as somebody typed it; what stands in its place is said in the reader's language. */
export const sayNameInTrail = (name: string, say: (english: string) => string): string =>
  name === UNNAMED ? say(name) : name;
