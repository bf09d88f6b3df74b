import { useState } from 'react';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Prescription } from '@/apps/korvel/offline/clinic/types';
import { sheetOf } from '@/apps/korvel/services/clinic/knownMedicines';
import { prescriptionHtml } from '@/apps/korvel/services/clinic/papers/prescriptionPaper';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { listProviders } from '@/apps/korvel/services/clinic/providers';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { SignatureField } from '@/ui/forms/SignatureField';

interface PrescriptionSheetProps {
  patient: Patient;
  /** One of the prescriptions that stand on the sheet. */
  written: Prescription;
  onClose: () => void;
}

/** All that somebody wrote for a patient on one day, on A5: signed here with a finger, or by hand on the paper. */
export function PrescriptionSheet({ patient, written, onClose }: PrescriptionSheetProps) {
  const [signature, setSignature] = useState('');
  const { businessId, branchId } = patient;
  const { value: html } = useLoaded({
    of: written.id,
    by: signature,
    domains: ['patient_records'],
    async load() {
      const providers = await listProviders({ businessId, branchId });
      return prescriptionHtml({
        patient,
        prescriptions: await sheetOf(written),
        provider: providers.find(({ id }) => id === written.providerId),
        signature: signature || undefined,
      });
    },
  });
  return (
    <HtmlDocumentPreviewModal
      visible={html !== undefined}
      title={fillText('Rx · {name}', { name: patient.displayName })}
      html={html ?? ''}
      isSingle
      onClose={onClose}
      beside={
        <>
          <SignatureField label="Sign here" value={signature} onChange={setSignature} />
          <AppText muted>Or leave it empty, and sign the printed paper.</AppText>
        </>
      }
    />
  );
}
