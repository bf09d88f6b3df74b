/*
 * Gives a device two ways into a connection: the camera of ConnectionScanner, and a pasted link
 * below it. Both hand their text to connectDeviceRoute and replace the current page with the route
 * that comes back, so a code and a link follow the same rules. When that function throws, each way
 * shows the failure's message, or the common fallback sentence if it has none. The error of the
 * field is kept apart from the scanner's own, so neither clears the other.
 */
import { router } from 'expo-router';
import { useState } from 'react';
import { View } from 'react-native';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { SignInCard, useSignInAccent } from '@/apps/korvel/screens/session/SignInCard';
import { connectDeviceRoute } from '@/apps/korvel/services/pairing/connectionLinks';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { ConnectionScanner } from './ConnectionScanner';

const UNREADABLE = 'This connection QR could not be read.';

/**
 * Reads the code for a device whose own camera app opens no links, and takes a link where there is no camera.
 */
export function BranchInstallQrScannerScreen() {
  const accent = useSignInAccent();
  const [link, setLink] = useState('');
  const [error, setError] = useState('');

  // Serves the button as well as the keyboard's submit key. The route is worked out inside the
  // try, so a link that is refused leaves the person on this page.
  function open() {
    try {
      void replaceRoute(connectDeviceRoute(link));
    } catch (failure) {
      // An Error with an empty message also falls through to UNREADABLE, because the field needs
      // some text to show.
      setError((failure instanceof Error && failure.message) || UNREADABLE);
    }
  }

  return (
    <SignInCard
      title="Scan Korvel QR"
      text="Scan a one-time QR generated from Connect Device. Branch installs, regular devices, and authorized Workspace Main Devices are supported on Windows, Mac, and Android."
    >
      <ConnectionScanner
        routeOf={connectDeviceRoute}
        hint="Hold the Korvel connection QR inside the frame"
        refused="The scanner reads only a one-time connection token."
        otherwise={UNREADABLE}
      />
      <View style={atoms.gapSm}>
        <TextField
          label="Paste connection link"
          placeholder="Paste the Korvel QR link"
          autoCapitalize="none"
          autoCorrect={false}
          value={link}
          error={error}
          onChangeText={(typed) => {
            setLink(typed);
            // The error was about the former text, so the first change removes it.
            setError('');
          }}
          onSubmitEditing={open}
        />
        <KitButton label="Open secure connection" accent={accent} disabled={!link.trim()} onPress={open} />
      </View>
      <KitButton
        label="Back"
        tone="quiet"
        accent={accent}
        onPress={() => (router.canGoBack() ? router.back() : void replaceRoute('/korvel/login'))}
      />
    </SignInCard>
  );
}
