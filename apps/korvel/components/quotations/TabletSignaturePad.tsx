import { useState } from 'react';
import { View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { SignatureField } from '@/ui/forms/SignatureField';

export interface TabletSignaturePadProps {
  title?: string;
  /** Says where the signature goes. */
  disclosure?: string;
  /** Nothing until somebody has signed. */
  onChange: (signature: string | undefined) => void;
}

/** Lets a customer sign with a finger what they have read. */
export function TabletSignaturePad({
  title = 'Customer signature',
  disclosure = 'The signature is stored with the accepted document snapshot, timestamp, user, and device record.',
  onChange,
}: TabletSignaturePadProps) {
  const [value, setValue] = useState('');
  return (
    <View style={atoms.gapSm}>
      <SignatureField
        label={title}
        value={value}
        onChange={(next) => {
          setValue(next);
          onChange(next || undefined);
        }}
      />
      <AppText muted variant="caption">
        Sign inside the box using a finger or stylus.
      </AppText>
      <AppText muted variant="caption">
        {disclosure}
      </AppText>
    </View>
  );
}
