import type { ClinicForm, ClinicResult, Provider } from '@/apps/korvel/offline/clinic/types';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { escapeDocumentText as text } from '@/apps/korvel/services/printing/documents/documentFields';
import { philippineBusinessDate, philippineMinute } from '@/platform/values/businessDate';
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

/** Whom it is about, and what stands in it. */
function answersHtml(
  { displayName, birthDate, sex }: Patient,
  { templateName, fields, answers }: Pick<ClinicResult, 'templateName' | 'fields' | 'answers'>,
): string {
  const about = [birthDate && `Birth date: ${birthDate}`, sex].filter(Boolean).join(' · ');
  const blocks = fields
    .filter(({ type }) => type !== 'instructions')
    .map(
      ({ id, label }) =>
        `<div class="answer"><small class="caption">${text(label)}</small>${answerHtml(answers[id])}</div>`,
    );
  return `<section><h3>Patient</h3><strong>${text(displayName)}</strong><br>${text(about)}</section>
<section><h3>${text(templateName)}</h3>${blocks.join('') || 'No entered result fields.'}</section>`;
}

/** A form that a patient has filled in; or an empty one, to be filled in with a pen. */
export const formHtml = (patient: Patient, form: ClinicForm): Promise<string> =>
  clinicPaper({
    businessId: patient.businessId,
    branchId: patient.branchId,
    title: 'PATIENT FORM',
    meta: philippineBusinessDate(form.createdAt),
    body: answersHtml(patient, form),
  });

/** A result, certificate or referral, as its template had it when it was written. */
export async function resultHtml(
  patient: Patient,
  result: ClinicResult,
  provider?: Provider,
): Promise<string> {
  const { businessId, branchId } = patient;
  const { templateHeaderText, templateFooterText, status, issuedAt } = result;
  const signer = result.signatureName ?? result.providerName ?? 'Authorized provider';
  const finalized = result.finalizedAt ? philippineMinute(result.finalizedAt) : '';
  const partOf = (content = '') => (content.trim() ? `<section>${text(content)}</section>` : '');
  const body = `${partOf(templateHeaderText)}
${answersHtml(patient, result)}
<div class="signature"><strong>${text(signer)}</strong><br>${licenseLines(provider)}${provider ? '<br>' : ''}Finalized ${text(finalized)}</div>
${partOf(templateFooterText)}`;
  const title = result.templateKind === 'diagnosis' ? 'PATIENT DIAGNOSIS' : 'CLINICAL RESULT';
  const meta = `Issued ${issuedAt} · ${status.toUpperCase()}`;
  return clinicPaper({ businessId, branchId, title, meta, body });
}
