import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TemplateFields, TemplateSaveButton, type TemplateSettings } from './TemplateSettings';
import { useTemplateCopy } from './useTemplateCopy';

/** How a branch's papers look and speak. */
export function DocumentTemplateSettingsModal(settings: TemplateSettings) {
  const copy = useTemplateCopy(settings);
  return (
    <KeyboardSafeFormModal
      visible
      title="Logo, signatures, texts"
      subtitle="Of this branch’s papers. Those that were made before stay as they are."
      preferredHeight={860}
      onClose={settings.onClose}
      footer={<TemplateSaveButton {...settings} copy={copy} />}
    >
      <TemplateFields copy={copy} />
    </KeyboardSafeFormModal>
  );
}
