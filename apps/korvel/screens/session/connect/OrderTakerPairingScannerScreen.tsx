/*
 * Puts the shared ConnectionScanner in a card for pairing with a Main POS. It keeps no state of
 * its own: pairingRoute decides which codes are accepted and where they lead, and the scanner
 * takes care of errors and of scanning again.
 */
import { SignInCard } from '@/apps/korvel/screens/session/SignInCard';
import { pairingRoute } from '@/apps/korvel/services/pairing/connectionLinks';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ConnectionScanner } from './ConnectionScanner';

/** The first page of the order takers' own app. */
export function OrderTakerPairingScannerScreen() {
  return (
    <SignInCard
      title="Pair with Main POS"
      text="On the Main POS, open Connect Device → Add another POS → Create connection QR. Scan that QR here."
    >
      <ConnectionScanner
        routeOf={pairingRoute}
        hint="Hold the Main POS QR inside the frame"
        refused="The camera reads only the one-time pairing QR. The QR is verified before this APK joins the branch."
        otherwise="This OT pairing QR could not be read."
      />
      <AppText muted variant="caption" style={atoms.centered}>
        OT APK only · PWA links and KDS pairing codes are rejected.
      </AppText>
    </SignInCard>
  );
}
