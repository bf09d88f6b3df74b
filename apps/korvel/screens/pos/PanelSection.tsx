import type { ReactNode } from 'react';
import { View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { fontWeight, spacing } from '@/ui/tokens';

export function PanelSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={{ gap: spacing.sm }}>
      <AppText role="heading" style={{ fontWeight: fontWeight.bold }}>
        {title}
      </AppText>
      {children}
    </View>
  );
}
