import { useState } from 'react';
import type { PlenboQuotationTemplate } from '@/apps/korvel/offline/printing/paperRecords';
import { normalizeTemplate } from './templateParts';

interface Copied {
  template: PlenboQuotationTemplate;
  /** Told of each change, so that the paper beside the form shows it. */
  onPreviewChange?: (template: PlenboQuotationTemplate) => void;
}

export interface TemplateCopy {
  template: PlenboQuotationTemplate;
  set: (fields: Partial<PlenboQuotationTemplate>) => void;
}

/** A template while it is edited. The stored one stays until somebody saves. */
export function useTemplateCopy({ template: given, onPreviewChange }: Copied): TemplateCopy {
  const [template, setTemplate] = useState(() => normalizeTemplate(given));
  return {
    template,
    set(fields) {
      const next = { ...template, ...fields };
      setTemplate(next);
      onPreviewChange?.(next);
    },
  };
}
