export type CellValue = string | number | boolean | null | undefined;

/** A signed number is a number; whatever else begins like this is a formula to a spreadsheet. */
const beginsFormula = (text: string) =>
  /^[=+\-@\t\r\n＝＋－＠]/.test(text) && !/^[+-]?\d+(\.\d+)?$/.test(text);

/** Whoever can type a name into the app can type a formula; the owner's spreadsheet must not run it. */
export const asPlainText = (text: string): string => (beginsFormula(text) ? `'${text}` : text);

export function csvCell(value: CellValue): string {
  const text = typeof value === 'string' ? asPlainText(value) : String(value ?? '');
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

export const rowsToCsv = (headers: readonly CellValue[], rows: ReadonlyArray<readonly CellValue[]>): string =>
  [headers, ...rows].map((row) => row.map(csvCell).join(',')).join('\n');
