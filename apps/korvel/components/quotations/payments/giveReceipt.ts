import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import { paperIdentity } from '@/apps/korvel/services/quotations/paperIdentity';
import { plenboQuotationOutputService } from '@/apps/korvel/services/quotations/papers/plenboQuotationOutputService';
import { plenboSalesReceiptOutputService } from '@/apps/korvel/services/quotations/papers/plenboSalesReceiptOutputService';
import type { PlenboReceivable } from '@/apps/korvel/services/quotations/receivables/receivable';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify, showDialog } from '@/platform/device/dialogs';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

async function handOut(title: string, message: string, paper: BusinessDocument): Promise<void> {
  const choice = await showDialog<'close' | 'download' | 'print'>({
    title,
    message,
    choices: [
      { label: 'Close', value: 'close', style: 'cancel' },
      { label: 'Share / Save', value: 'download' },
      { label: 'Print', value: 'print' },
    ],
    dismissValue: 'close',
  });
  if (choice !== 'close') {
    await plenboQuotationOutputService[choice](paper).catch(sayFailure('The receipt was not printed'));
  }
}

/** Hands out the receipt of what was just paid: the payment is safe, whatever becomes of it. */
export async function giveReceipt(
  receivable: PlenboReceivable,
  paymentIds: readonly string[],
  outcome: string,
): Promise<void> {
  try {
    const paper = await plenboSalesReceiptOutputService.generate(
      receivable,
      await paperIdentity(),
      paymentIds,
    );
    const { number, amount } = paper;
    const told = fillText('{number} was generated for {amount} and saved in Customer Documents.', {
      number,
      amount: formatPeso(amount),
    });
    await handOut('Sales Receipt ready', joinSentences([outcome, told]), paper);
  } catch (error) {
    await notify(
      'Payment recorded — receipt needs attention',
      joinSentences([
        'The payment was saved, but the Sales Receipt could not be generated.',
        classifyUserFacingError(error).message,
      ]),
    );
  }
}

/** Hands out a receipt of all that was ever paid on an account. */
export async function giveReceiptAgain(receivable: PlenboReceivable): Promise<void> {
  try {
    const paper = await plenboSalesReceiptOutputService.generate(receivable, await paperIdentity());
    const told = fillText('{number} covers recorded payments of {amount}.', {
      number: paper.number,
      amount: formatPeso(paper.amount),
    });
    await handOut('Sales Receipt ready', told, paper);
  } catch (error) {
    await sayFailure('Receipt could not be regenerated')(error);
  }
}
