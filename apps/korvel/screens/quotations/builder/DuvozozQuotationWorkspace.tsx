import { View } from 'react-native';
import { atoms } from '@/ui/atoms';
import { FieldScroller } from '@/ui/forms/FieldScroller';
import { sizing, spacing } from '@/ui/tokens';
import { CustomerStep } from './CustomerStep';
import { ItemsStep } from './ItemsStep';
import { JobStep } from './JobStep';
import { ReviewStep } from './ReviewStep';
import type { StepProps } from './stepProps';
import { TermsStep } from './TermsStep';

interface WorkspaceProps extends StepProps {
  activeStep: number;
  onOpenBranding: () => void;
  onClear: () => void;
}

/** Shows what is written in one step. Where it leads, and what is stored, is the builder's. */
export function DuvozozQuotationWorkspace({ activeStep, onOpenBranding, onClear, ...props }: WorkspaceProps) {
  if (activeStep === 2) return <ItemsStep {...props} />;
  return (
    <FieldScroller style={atoms.fill} contentContainerStyle={page} keyboardShouldPersistTaps="handled">
      <View style={atoms.gapMd}>
        {activeStep === 0 ? <CustomerStep {...props} /> : null}
        {activeStep === 1 ? <JobStep {...props} /> : null}
        {activeStep === 3 ? <TermsStep {...props} /> : null}
        {activeStep === 4 ? (
          <ReviewStep {...props} onOpenBranding={onOpenBranding} onClear={onClear} />
        ) : null}
      </View>
    </FieldScroller>
  );
}

const page = {
  width: '100%',
  maxWidth: Math.round(sizing.contentMaxWidth * 0.62),
  alignSelf: 'center',
  padding: spacing.lg,
} as const;
