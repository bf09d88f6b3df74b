import { keyedTexts } from './keyedTexts';
import { accessoryPhrases } from './phrases/accessories';
import { accountPhrases } from './phrases/accounts';
import { attendancePhrases } from './phrases/attendance';
import { cashPhrases } from './phrases/cash';
import { catalogPhrases } from './phrases/catalog';
import { commonPhrases } from './phrases/common';
import { customerPhrases } from './phrases/customers';
import { dashboardPhrases } from './phrases/dashboard';
import { editionPhrases } from './phrases/editions';
import { employeePassPhrases } from './phrases/employeePass';
import { employeePhrases } from './phrases/employees';
import { errorPhrases } from './phrases/errors';
import { filePhrases } from './phrases/files';
import { inventoryPhrases } from './phrases/inventory';
import { listPhrases } from './phrases/lists';
import { orderPhrases } from './phrases/orders';
import { paperPhrases } from './phrases/papers';
import { posPhrases } from './phrases/pos';
import { printingPhrases } from './phrases/printing';
import { rolePhrases } from './phrases/roles';
import { saleScreenPhrases } from './phrases/saleScreen';
import { sessionPhrases } from './phrases/session';
import { shellPhrases } from './phrases/shell';
import { tillPaymentPhrases } from './phrases/tillPayment';
import { tillPhrases } from './phrases/tills';
import { transactionPhrases } from './phrases/transactions';
import { transferPhrases } from './phrases/transfers';
import { workspacePhrases } from './phrases/workspace';

export type KorvelLanguage = 'english' | 'filipino';

type Dictionary = Readonly<Record<string, string>>;

const keyed = Object.entries(keyedTexts);

export const korvelTranslations: { english: Dictionary; filipino: Dictionary; phrases: Dictionary } = {
  english: Object.fromEntries(keyed.map(([key, [english]]) => [key, english])),
  filipino: Object.fromEntries(keyed.map(([key, [, filipino]]) => [key, filipino])),
  /** Where two files give one English text, the later file wins. */
  phrases: {
    ...transferPhrases,
    ...accessoryPhrases,
    ...filePhrases,
    ...cashPhrases,
    ...catalogPhrases,
    ...commonPhrases,
    ...customerPhrases,
    ...employeePhrases,
    ...employeePassPhrases,
    ...rolePhrases,
    ...attendancePhrases,
    ...inventoryPhrases,
    ...listPhrases,
    ...sessionPhrases,
    ...accountPhrases,
    ...workspacePhrases,
    ...dashboardPhrases,
    ...editionPhrases,
    ...shellPhrases,
    ...posPhrases,
    ...saleScreenPhrases,
    ...tillPaymentPhrases,
    ...tillPhrases,
    ...orderPhrases,
    ...transactionPhrases,
    ...printingPhrases,
    ...paperPhrases,
    ...errorPhrases,
  },
};

/** From every English text that has one to its Filipino form. */
export function filipinoByEnglish(): ReadonlyMap<string, string> {
  const { english, filipino, phrases } = korvelTranslations;
  const map = new Map<string, string>();
  for (const [key, text] of Object.entries(english)) {
    const translated = filipino[key];
    if (translated && translated !== text) map.set(text, translated);
  }
  for (const [text, translated] of Object.entries(phrases)) map.set(text, translated);
  return map;
}
