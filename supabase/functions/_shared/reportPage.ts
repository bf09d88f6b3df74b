import { escapeHtml } from './mail.ts';

type Cell = string | number | null;

interface ReportTable {
  title: string;
  columns: string[];
  rows: Cell[][];
  /** Where there are more than the rows. */
  total?: number;
}

export interface Report {
  from: string;
  until: string;
  branch: string;
  recipient: string | null;
  tables: ReportTable[];
}

const MOST_ROWS = 100;
const CELL = 'border:1px solid #E0EEEC;padding:6px 8px;text-align:left';

function tableHtml({ title, columns, rows, total = rows.length }: ReportTable): string {
  const shown = rows.slice(0, MOST_ROWS);
  const line = (cells: Cell[], tag: string, style = CELL) =>
    `<tr>${cells.map((cell) => `<${tag} style="${style}">${escapeHtml(String(cell ?? ''))}</${tag}>`).join('')}</tr>`;
  const more =
    total > shown.length
      ? `<p>Showing ${shown.length} of ${total} rows. Open Korvel Reports for the complete export.</p>`
      : '';
  return `<h2>${escapeHtml(title)}</h2><table style="width:100%;border-collapse:collapse">
${line(columns, 'th', `${CELL};background:#F4FBFA`)}${shown.map((row) => line(row, 'td')).join('')}</table>${more}`;
}

/** The week of a branch, as a page that any mail program shows. */
export function reportPage({ from, until, branch, tables }: Report): { subject: string; html: string } {
  return {
    subject: `Korvel weekly reports · ${from} to ${until}`,
    html: `<!DOCTYPE html><html><body style="font-family:sans-serif;color:#10231C;max-width:920px;margin:0 auto">
<h1>Korvel Weekly Data Reports</h1><p>${from} to ${until} · Branch ${escapeHtml(branch)}</p>
${tables.map(tableHtml).join('\n')}
<p style="color:#5D756B;font-size:12px">You get this mail because it was turned on under Reports.</p></body></html>`,
  };
}
