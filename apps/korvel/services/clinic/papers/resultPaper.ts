import type { ClinicResult, Provider } from '@/apps/korvel/offline/clinic/records';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { escapeDocumentText as text } from '@/apps/korvel/services/printing/documents/documentFields';
import { philippineMinute } from '@/platform/values/businessDate';
import { clinicPaper, imageHtml, linesHtml } from './clinicPaper';

const isDrawn = (answer: unknown): answer is string =>
  typeof answer === 'string' && answer.startsWith('data:image/');

function answerHtml(answer: ClinicResult['answers'][string] | undefined): string {
  if (isDrawn(answer)) return imageHtml(answer, 'Signature');
  if (answer === undefined || answer.length === 0) return '—';
  return text(typeof answer === 'string' ? answer : answer.join('\n'));
}

export const licenseLines = (provider: Provider | undefined): string =>
  linesHtml(
    provider?.title,
    provider?.licenseNumber && `License no. ${provider.licenseNumber}`,
    provider?.taxReceiptNumber && `PTR no. ${provider.taxReceiptNumber}`,
    provider?.narcoticsLicenseNumber && `S2 no. ${provider.narcoticsLicenseNumber}`,
  );

/** A result, certificate or referral, as its template had it when it was written. */
export async function resultHtml(
  patient: Patient,
  result: ClinicResult,
  provider?: Provider,
): Promise<string> {
  const { businessId, branchId, displayName, birthDate, sex } = patient;
  const { templateName, templateHeaderText, templateFooterText, answers, status, issuedAt } = result;
  const fields = result.fields.filter(({ type }) => type !== 'instructions');
  const blocks = fields.map(
    ({ id, label }) => `<div class="answer"><small>${text(label)}</small>${answerHtml(answers[id])}</div>`,
  );
  const about = [birthDate && `Birth date: ${birthDate}`, sex].filter(Boolean).join(' · ');
  const signer = result.signatureName ?? result.providerName ?? 'Authorized provider';
  const finalized = result.finalizedAt ? philippineMinute(result.finalizedAt) : '';
  const partOf = (content = '') => (content.trim() ? `<section>${text(content)}</section>` : '');
  const body = `${partOf(templateHeaderText)}
<section><h3>Patient</h3><strong>${text(displayName)}</strong><br>${text(about)}</section>
<section><h3>${text(templateName)}</h3>${blocks.join('') || 'No entered result fields.'}</section>
<div class="signature"><strong>${text(signer)}</strong><br>${licenseLines(provider)}${provider ? '<br>' : ''}Finalized ${text(finalized)}</div>
${partOf(templateFooterText)}`;
  const title = result.templateKind === 'diagnosis' ? 'PATIENT DIAGNOSIS' : 'CLINICAL RESULT';
  const meta = `Issued ${issuedAt} · ${status.toUpperCase()}`;
  return clinicPaper({ businessId, branchId, title, meta, body });
}
