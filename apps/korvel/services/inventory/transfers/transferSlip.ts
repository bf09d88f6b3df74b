import type {
  InventoryTransfer,
  InventoryTransferItem,
} from '@/apps/korvel/offline/inventory/transfers/records';
import { shortTransferNumber } from '@/apps/korvel/offline/inventory/transfers/shortTransferNumber';
import type { BusinessProfile, SlipSignatory } from '@/apps/korvel/offline/workspace/records';
import {
  documentTextField,
  escapeDocumentText,
} from '@/apps/korvel/services/printing/documents/documentFields';
import { getBranchReceiptProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { formatPeso } from '@/platform/values/money';
import { expiryOfLine } from './transferGoods';
import { quantityText, transferTime } from './transferWords';

export interface TransferSlip {
  businessName: string;
  address: string;
  heading: string;
  primary: string;
  soft: string;
  signatories: readonly SlipSignatory[];
  html: string;
}

export const usualSlipColors = { primary: '#6D5BD0', soft: '#F1EEFF' } as const;

const colorOr = (color: string | undefined, otherwise: string) =>
  /^#[0-9a-f]{6}$/i.test(color ?? '') ? (color ?? otherwise) : otherwise;

function signatoriesOf(
  { inventorySlipSignatories: chosen }: BusinessProfile,
  transfer: InventoryTransfer,
  say: (text: string) => string,
) {
  if (chosen?.length) return chosen;
  const { requestedByName = '', approvedByName = '', receivedByName = '' } = transfer;
  return [
    { id: 'requested', label: say('Requested by'), name: requestedByName },
    { id: 'approved', label: say('Approved by'), name: approvedByName },
    { id: 'received', label: say('Received by'), name: receivedByName },
  ];
}

/** What the slip says went, or is asked for. */
export const slipQuantity = (transfer: InventoryTransfer, line: InventoryTransferItem): string =>
  quantityText(transfer.dispatchedAt ? line.sentQuantity : line.requestedQuantity);

const ROWS = 8;

function itemRow(transfer: InventoryTransfer, line: InventoryTransferItem, index: number): string {
  const cells = [
    index + 1,
    line.name,
    line.sku || '—',
    expiryOfLine(line) ?? '—',
    `${slipQuantity(transfer, line)} ${line.unit}`,
    formatPeso(line.sellingPrice),
  ];
  return `<tr>${cells.map((cell) => `<td>${escapeDocumentText(cell)}</td>`).join('')}</tr>`;
}

const blankRow = `<tr>${'<td>&nbsp;</td>'.repeat(6)}</tr>`;

function slipHtml(
  transfer: InventoryTransfer,
  branchId: string,
  title: string,
  slip: Omit<TransferSlip, 'html'>,
  say: (text: string) => string,
) {
  const { businessId, id, items, notes } = transfer;
  const { businessName, address, heading, primary, soft, signatories } = slip;
  const number = shortTransferNumber(transfer);
  const text = escapeDocumentText;
  const cell = (caption: string, value: string) =>
    `<div><small>${text(say(caption))}</small><b>${value}</b></div>`;
  const column = (name: string) => `<th>${text(say(name))}</th>`;
  const person = (key: string, label: string, name: string | undefined) =>
    cell(label, documentTextField(key, name || '—', label));
  const signature = ({ label, name }: SlipSignatory, index: number) =>
    `<div><p>${documentTextField(`signatory_name_${index}`, name, label)}</p><b>${documentTextField(`signatory_label_${index}`, label, 'Signatory label')}</b><small>${text(say('Signature / date'))}</small></div>`;
  return `<!doctype html><html><head><meta charset="utf-8"><title>${text(say(title))} ${number}</title><style>
@page { size: A4 portrait; margin: 8mm }
body { margin: 0; font: 10.5px/1.35 Arial, sans-serif; color: #111; background: #fff; print-color-adjust: exact; -webkit-print-color-adjust: exact }
.slip { box-sizing: border-box; min-height: 137mm; display: flex; flex-direction: column; gap: 2mm; padding: 4mm; border: 1px solid #7C8682 }
header { display: grid; grid-template-columns: minmax(140px, 0.85fr) 3.15fr; gap: 4mm }
h1 { margin: 0; font-size: 15px; color: ${primary} }
.kind { font-weight: 700; text-transform: uppercase }
.number { font-weight: 700; color: ${primary} }
.heading { font-size: 9.5px; letter-spacing: 0.08em }
.address { font-size: 9.5px }
.meta { display: grid; grid-template-columns: repeat(3, 1fr); gap: 2mm 3mm; padding: 2.5mm; background: ${soft} }
.meta div { min-width: 0 }
.meta b { display: block; text-wrap: balance; overflow-wrap: anywhere }
small { display: block; font-size: 9.5px; text-transform: uppercase; color: #222 }
.rule { height: 3px; background: ${primary} }
table { width: 100%; border-collapse: collapse; table-layout: fixed }
th { padding: 3px; color: #fff; background: ${primary}; text-align: center }
td { height: 18px; padding: 0 3px; text-align: center; border-bottom: 1px solid #7C8682; overflow-wrap: anywhere }
th:nth-child(2), td:nth-child(2) { text-align: left }
th:nth-child(n+5), td:nth-child(n+5) { text-align: right; font-variant-numeric: tabular-nums }
tr { break-inside: avoid }
.notes { padding: 2mm; border: 1px solid #7C8682 }
.signatures { display: flex; gap: 8mm; padding-top: 6mm; text-align: center; break-inside: avoid }
.signatures div { flex: 1 }
.signatures p { min-height: 12px; margin: 0 0 1mm; border-bottom: 1px solid #111 }
footer { font-size: 9.5px; text-align: center; color: #222 }
</style></head><body data-document-storage-key="${text(['inventory-slip', businessId, branchId, id].join(':'))}"><section class="slip">
<header><div><h1>${text(businessName)}</h1><span class="kind">${text(say(title))}</span> <span class="number">${number}</span>
<div class="heading">${documentTextField('slip_heading', heading, 'Document heading')}</div><div class="address">${text(address)}</div></div>
<div class="meta">${cell('Date', documentTextField('slip_date', transferTime(transfer.createdAt), 'Transfer date'))}${cell('Reference', number)}${cell(
    'From → To',
    `${documentTextField('from_branch', transfer.sourceBranchName, 'From branch')} → ${documentTextField('to_branch', transfer.targetBranchName, 'To branch')}`,
  )}${person('requested_by', 'Requested by', transfer.requestedByName)}${person('approved_by', 'Approved by', transfer.approvedByName)}${person('received_by', 'Received by', transfer.receivedByName)}</div></header>
<div class="rule"></div>
<table><colgroup><col style="width:5%"><col style="width:38%"><col style="width:20%"><col style="width:14%"><col style="width:9%"><col style="width:14%"></colgroup>
<thead><tr><th>#</th>${['Item', 'SKU', 'Expiry', 'Qty', 'Price'].map(column).join('')}</tr></thead>
<tbody>${items.map((line, index) => itemRow(transfer, line, index)).join('')}${blankRow.repeat(Math.max(0, ROWS - items.length))}</tbody></table>
${notes?.trim() ? `<div class="notes"><b>${text(say('Notes'))}:</b> ${documentTextField('slip_notes', notes, 'Notes')}</div>` : ''}
<div class="signatures">${signatories.map(signature).join('')}</div>
<footer>${text(say('Generated by Korvel · two copies per A4 page by default'))}</footer>
</section></body></html>`;
}

/** The paper that travels with the goods, in the words of its reader, with the title, colours and signatories of its branch. */
export async function buildTransferSlip(
  transfer: InventoryTransfer,
  branchId: string,
  title: string,
  say: (text: string) => string,
): Promise<TransferSlip> {
  const { businessId } = transfer;
  const profile = await getBranchReceiptProfile(businessId, branchId);
  const slip = {
    businessName: profile.businessName || 'Korvel',
    address: profile.address ?? '',
    heading: profile.inventorySlipTitle || say('INVENTORY TRANSFER'),
    primary: colorOr(profile.inventorySlipPrimaryColor, usualSlipColors.primary),
    soft: colorOr(profile.inventorySlipSoftColor, usualSlipColors.soft),
    signatories: signatoriesOf(profile, transfer, say),
  };
  return { ...slip, html: slipHtml(transfer, branchId, title, slip, say) };
}
