// The weekly mail, as the cloud sends it and as the app does by the owner's own mail account. It imports nothing, so that both can.

type Cell = string | number | null;

export interface ReportTable {
  title: string;
  columns: readonly string[];
  rows: ReadonlyArray<readonly Cell[]>;
  /** How many there are, where the table shows only some of them. */
  total?: number;
}

export interface ReportMail {
  from: string;
  until: string;
  branch?: string;
  tables: readonly ReportTable[];
  /** Who sends it, and why. */
  note: string;
}

/** More would be cut off by the mail programs of phones. */
export const MOST_ROWS = 100;
const CELL = 'border:1px solid #E0EEEC;padding:6px 8px;text-align:left';

export const escapeHtml = (text: string): string =>
  text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);

function tableHtml({ title, columns, rows, total = rows.length }: ReportTable): string {
  const shown = rows.slice(0, MOST_ROWS);
  const line = (cells: readonly Cell[], tag: string, style = CELL) =>
    `<tr>${cells.map((cell) => `<${tag} style="${style}">${escapeHtml(String(cell ?? ''))}</${tag}>`).join('')}</tr>`;
  const more =
    total > shown.length
      ? `<p>Showing ${shown.length} of ${total} rows. Open Korvel Reports for the complete export.</p>`
      : '';
  return `<h2>${escapeHtml(title)}</h2><table style="width:100%;border-collapse:collapse">
${line(columns, 'th', `${CELL};background:#F4FBFA`)}${shown.map((row) => line(row, 'td')).join('')}</table>${more}`;
}

/** The week of a branch, as a page that any mail program shows. */
export function reportMail({ from, until, branch, tables, note }: ReportMail): {
  subject: string;
  html: string;
} {
  const place = branch ? ` · Branch ${escapeHtml(branch)}` : '';
  return {
    subject: `Korvel weekly reports · ${from} to ${until}`,
    html: `<!DOCTYPE html><html><body style="font-family:sans-serif;color:#10231C;max-width:920px;margin:0 auto">
<h1>Korvel Weekly Data Reports</h1><p>${from} to ${until}${place}</p>
${tables.map(tableHtml).join('\n')}
<p style="color:#5D756B;font-size:12px">${escapeHtml(note)}</p></body></html>`,
  };
}
