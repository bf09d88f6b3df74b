export interface NamedPaper {
  businessName: string;
  /** "Quotation", "Billing-Statement", "job_order" */
  documentType: string;
  /** "YYYY-MM-DD", or a time. */
  date?: string;
  /** The paper's number. */
  uniqueCode: string;
  revision?: number;
}

const CODES: Readonly<Record<string, string>> = {
  quotation: 'QTN',
  quote: 'QTN',
  'job-order': 'JO',
  job_order: 'JO',
  'accounts-receivable': 'AR',
  accounts_receivable: 'AR',
  'billing-statement': 'SOA',
  statement: 'SOA',
  'client-account': 'TXN',
  transaction_history: 'TXN',
  payment: 'PAY',
};

const lettersOf = (text: string) =>
  text
    .trim()
    .replace(/[^A-Za-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .toUpperCase();

const typeOf = (type: string) =>
  CODES[type.trim().toLowerCase().replaceAll(' ', '-')] ?? (lettersOf(type) || 'DOC').slice(0, 4);

function codeOf(number: string): string {
  const code = (lettersOf(number) || '0001').replace(/PROV|LOCAL/g, '');
  const digits = code.replace(/\D/g, '');
  return digits ? digits.slice(-4).padStart(4, '0') : code.replaceAll('-', '').slice(-4);
}

/** "QTN-250304-GVAV-0042-R2.pdf": what people read. Two papers may have the same, so a file lies in a folder of its own. */
export function plenboDocumentFilename({
  businessName,
  documentType,
  date,
  uniqueCode,
  revision = 0,
}: NamedPaper): string {
  const day = (date || new Date().toISOString()).slice(2, 10).replaceAll('-', '');
  const words = businessName.match(/[A-Za-z0-9]+/g) ?? [];
  const initials =
    words
      .map(([first]) => first)
      .join('')
      .slice(0, 4)
      .toUpperCase() || 'BIZ';
  const name = [typeOf(documentType), day, initials, codeOf(uniqueCode)].join('-');
  return `${name}${revision > 0 ? `-R${revision}` : ''}.pdf`;
}
