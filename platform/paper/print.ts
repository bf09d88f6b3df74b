import { printAsync, printToFileAsync } from 'expo-print';
import { Platform } from 'react-native';
import { PRINTS_ITSELF, pageSizeOf } from './printPage';

/** iPhones reach no Bluetooth printer: their receipts go through the print dialog, as a browser's do. */
export const printsReceiptsInDialog = (): boolean => Platform.OS === 'ios';

/** Opens the device's print dialog. */
export async function printHtml(html: string): Promise<void> {
  const content = html.replace(PRINTS_ITSELF, '');
  await printAsync({ html: content, ...pageSizeOf(html) }).catch((error: { code?: string }) => {
    // Somebody has closed the dialog.
    if (error.code !== 'ERR_PRINT_INCOMPLETE') throw error;
  });
}

/** Answers the address of a new PDF file; null in a browser, whose print dialog makes the file. */
export async function htmlToPdf(html: string): Promise<string | null> {
  const { uri } = await printToFileAsync({ html: html.replace(PRINTS_ITSELF, ''), ...pageSizeOf(html) });
  return uri;
}
