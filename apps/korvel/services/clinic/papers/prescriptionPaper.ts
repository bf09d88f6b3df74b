import type { Prescription, Provider } from '@/apps/korvel/offline/clinic/types';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { escapeDocumentText as text } from '@/apps/korvel/services/printing/documents/documentFields';
import { printedPage } from '@/apps/korvel/services/printing/documents/printedPage';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { clinicOf, imageHtml, linesHtml, nameOfClinic } from './clinicPaper';
import { licenseLines } from './resultPaper';

const STYLE = `
html, body { height: 100% }
body { display: flex; flex-direction: column; font-size: 12px }
header { padding-bottom: 6px; border-bottom: 2px solid #111; text-align: center }
header img { max-width: 40mm; max-height: 14mm }
h1 { margin: 0; font-size: 17px; overflow-wrap: anywhere }
.patient { display: grid; grid-template-columns: 1fr auto; gap: 2px 14px; margin: 10px 0 4px }
.rx { margin: 0; font: bold 34px/1 Georgia, serif }
ol { flex: 1; margin: 4px 0; padding-left: 22px }
li { margin-bottom: 10px; overflow-wrap: anywhere; break-inside: avoid }
li strong { font-size: 14px }
.sig { padding-left: 10px; white-space: pre-wrap }
.signature { align-self: flex-end; min-width: 60mm; margin-top: 46px; padding-top: 3px; border-top: 1px solid #111; text-align: center; break-inside: avoid }
.signature img { display: block; margin: -48px auto 0; max-height: 46px }
`;

/** Answers somebody's age in full years on that day; empty where nobody knows the birthday. */
export function ageOn(day: string, birthDate: string | undefined): string {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(birthDate ?? '') || !birthDate) return '';
  const years = Number(day.slice(0, 4)) - Number(birthDate.slice(0, 4));
  return String(day.slice(5) < birthDate.slice(5) ? years - 1 : years);
}

const medicineHtml = (prescription: Prescription) => {
  const { medication, strength, dosage, frequency, duration, instructions } = prescription;
  const sig = [dosage, frequency, duration && `for ${duration}`].filter(Boolean).join(', ');
  return `<li><strong>${text([medication, strength].filter(Boolean).join(' '))}</strong>
<div class="sig">Sig: ${text(sig)}${instructions?.trim() ? `\n${text(instructions.trim())}` : ''}</div></li>`;
};

export interface PrescriptionSheet {
  patient: Patient;
  /** All that was written for them on one day. */
  prescriptions: readonly Prescription[];
  provider?: Provider;
  /** Drawn on the screen, as a data address. Absent: it is signed by hand. */
  signature?: string;
}

/** One sheet of A5, as pharmacies know it. */
export async function prescriptionHtml(sheet: PrescriptionSheet): Promise<string> {
  const { patient, prescriptions, provider, signature } = sheet;
  const profile = await clinicOf(patient);
  const day = prescriptions[0]?.issuedAt ?? philippineBusinessDate();
  const name = provider?.displayName ?? prescriptions[0]?.providerName ?? '';
  const age = ageOn(day, patient.birthDate);
  return printedPage({
    title: 'Prescription',
    size: '148mm 210mm',
    margin: '10mm',
    style: STYLE,
    body: `<header>${imageHtml(profile.logoUrl, 'Clinic logo')}<h1>${text(nameOfClinic(profile))}</h1>${linesHtml(profile.address, profile.phone)}</header>
<div class="patient"><div>Patient: <b>${text(patient.displayName)}</b></div><div>Date: ${text(dayText(day))}</div>
<div>Address: ${text(patient.address ?? '')}</div><div>${text([age && `Age: ${age}`, patient.sex && `Sex: ${patient.sex}`].filter(Boolean).join(' · '))}</div></div>
<p class="rx">℞</p><ol>${prescriptions.map(medicineHtml).join('')}</ol>
<div class="signature">${imageHtml(signature, 'Signature')}<strong>${text(name)}</strong><br>${licenseLines(provider)}</div>`,
  });
}
