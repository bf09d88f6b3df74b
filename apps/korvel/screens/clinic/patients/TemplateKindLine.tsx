import type { ClinicalTemplate } from '@/apps/korvel/offline/clinic/types';
import { AppText } from '@/ui/AppText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { TEMPLATE_KIND_LABELS } from './recordTexts';

/** What kind of paper a template makes, unless its name says so: "Laboratory Result". */
export function TemplateKindLine({ name, kind }: Pick<ClinicalTemplate, 'name' | 'kind'>) {
  const label = useVisibleText()(TEMPLATE_KIND_LABELS[kind]);
  if (name.toLowerCase().includes(label.toLowerCase())) return null;
  return (
    <AppText translate={false} muted variant="caption">
      {label}
    </AppText>
  );
}
