/*
 * Draws the cards of the family home screen: a full card for an app that can be had now, and a
 * dimmed one without buttons for an app still to come. A press hands the app record to download or
 * openWeb, which pick an address and pass it to open. Where an address is missing or won't open, a
 * dialog says so instead. The only state is whether a featured card is unfolded, and it belongs to
 * that one card.
 */
import { useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { notify } from '@/platform/device/dialogs';
import { openLink } from '@/platform/page/links';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Button } from '@/ui/planner/Button';
import { Card } from '@/ui/planner/Card';
import { useTextTheme } from '@/ui/planner/textTheme';
import { isOnAndroid } from './appLinks';
import type { FamilyHomeApp, FamilyHomeAppBuild } from './familyApps';

/**
 * openLink answers whether the link opened, and a false answer becomes a dialog here, so callers
 * have no result to check.
 */
async function open(url: string) {
  if (await openLink(url)) return;
  await notify('Unable to open link', 'Could not open the link. Please try again or copy it manually.');
}

/**
 * A null or undefined address leads to the dialog, so the button can stay in place and explain
 * itself.
 */
function download({ apkUrl }: FamilyHomeApp) {
  if (apkUrl) return open(apkUrl);
  return notify('Download not available', 'The APK download link is not configured yet.');
}

function openWeb({ kdsPwaUrl, webAppUrl }: FamilyHomeApp) {
  // The kitchen display wins over the web app, and webButton's caption switches on the same field,
  // so change both together. With kdsPwaUrl null, Quimba's button reads "Open Web App / PWA" and
  // opens webAppUrl.
  const url = kdsPwaUrl || webAppUrl;
  return url ? open(url) : notify('Web app coming soon', "The web app / PWA link isn't published yet.");
}

/**
 * The logo is hidden from screen readers because the name beside it already says the same. With
 * neither logo nor mark, Pondro would show "Po".
 */
function Head({ app }: { app: FamilyHomeApp }) {
  const { colors } = useTextTheme();
  return (
    <View style={atoms.lineMd}>
      {app.logo ? (
        <Image source={app.logo} resizeMode="contain" style={styles.sign} aria-hidden />
      ) : (
        <View style={[styles.sign, styles.mark, { backgroundColor: colors.elevated }]}>
          <AppText variant="metric" translate={false}>
            {app.mark ?? app.name.slice(0, 2)}
          </AppText>
        </View>
      )}
      <View style={atoms.words}>
        <AppText variant="heading" translate={false}>
          {app.name}
        </AppText>
        <AppText muted>{app.tagline}</AppText>
      </View>
    </View>
  );
}

/** One button for what this device can use; the rest is in the opened card. */
export function FeaturedAppCard({ app }: { app: FamilyHomeApp }) {
  const [isOpen, setIsOpen] = useState(false);
  const { id, kdsPwaUrl, orderTakerApkUrl } = app;
  // A function rather than an element, because the same button is primary when it leads the card
  // and secondary when it moves into the details.
  const downloadButton = (variant: 'primary' | 'secondary') => (
    <Button variant={variant} onPress={() => void download(app)}>
      {id === 'quimba' ? 'Download Main POS APK' : 'Download Android APK'}
    </Button>
  );
  const webButton = (variant: 'primary' | 'secondary') => (
    <Button variant={variant} onPress={() => void openWeb(app)}>
      {kdsPwaUrl ? 'Install KDS PWA' : 'Open Web App / PWA'}
    </Button>
  );
  // The pair is swapped, not filtered, so both buttons exist on either kind of device: on Android
  // the download leads and the web app waits in the details, elsewhere the reverse.
  const [first, second] = isOnAndroid() ? [downloadButton, webButton] : [webButton, downloadButton];
  return (
    <Card>
      <Head app={app} />
      {first('primary')}
      <Button variant="ghost" onPress={() => setIsOpen(!isOpen)}>
        {isOpen ? 'Hide App Details' : 'View App Details'}
      </Button>
      {isOpen ? (
        <>
          <Badges labels={app.badges} />
          {second('secondary')}
          {orderTakerApkUrl ? (
            <Button variant="secondary" onPress={() => void open(orderTakerApkUrl)}>
              Download Order Taker APK
            </Button>
          ) : null}
          <AppText variant="caption" muted>
            Android only for the APK. Enable “Install unknown apps” if prompted.
          </AppText>
          {app.build ? <BuildFacts build={app.build} /> : null}
          {app.installSteps ? <InstallSteps steps={app.installSteps} /> : null}
        </>
      ) : null}
    </Card>
  );
}

export function ComingSoonAppCard({ app }: { app: FamilyHomeApp }) {
  return (
    <Card style={styles.coming}>
      <Head app={app} />
      <Badges labels={app.badges} />
    </Card>
  );
}

/**
 * The label doubles as the React key, so a card must not repeat a badge.
 */
function Badges({ labels }: { labels: readonly string[] }) {
  const { colors } = useTextTheme();
  return (
    <View style={atoms.wrap}>
      {labels.map((label) => (
        <View key={label} style={[styles.badge, { backgroundColor: colors.elevated }]}>
          <AppText variant="caption">{label}</AppText>
        </View>
      ))}
    </View>
  );
}

/**
 * The value can be selected and is left untranslated, so a package name or fingerprint can be
 * copied exactly as it stands.
 */
function MetaRow({ label, value }: { label: string; value: string }) {
  return (
    <View style={atoms.line}>
      <AppText muted style={atoms.fill}>
        {label}
      </AppText>
      <AppText selectable translate={false} style={[atoms.bold, styles.value]}>
        {value}
      </AppText>
    </View>
  );
}

/**
 * The notes serve as their own keys and must differ from one another. The inner card appears only
 * for builds that carry androidOAuth, and shows that record's package name, not the build's.
 */
function BuildFacts({ build }: { build: FamilyHomeAppBuild }) {
  const { androidOAuth } = build;
  return (
    <>
      <MetaRow label="Version" value={build.version} />
      <MetaRow label="Build number" value={String(build.buildNumber)} />
      <MetaRow label="Build type" value={build.buildType} />
      <MetaRow label="File size" value={build.fileSize} />
      <MetaRow label="Package" value={build.packageName} />
      {androidOAuth ? (
        <Card elevated>
          <AppText variant="caption">Google Android OAuth verification</AppText>
          <MetaRow label="Package" value={androidOAuth.packageName} />
          <MetaRow label="SHA-1" value={androidOAuth.sha1} />
        </Card>
      ) : null}
      <AppText variant="heading">Latest updates</AppText>
      {build.releaseNotes.map((note) => (
        <Point key={note} mark="•" text={note} />
      ))}
    </>
  );
}

function InstallSteps({ steps }: { steps: readonly string[] }) {
  // Numbers come from the position, index 0 giving "1.", so the step texts must not carry numbers
  // themselves.
  return (
    <>
      <AppText variant="heading">Install instructions</AppText>
      {steps.map((step, index) => (
        <Point key={step} mark={`${index + 1}.`} text={step} />
      ))}
    </>
  );
}

function Point({ mark, text }: { mark: string; text: string }) {
  return (
    <View style={atoms.row}>
      <AppText muted>{mark}</AppText>
      <AppText muted style={atoms.fill}>
        {text}
      </AppText>
    </View>
  );
}

/**
 * React Native doesn't shrink flex children by default; flexShrink on value lets a long
 * fingerprint wrap within its row.
 */
const styles = StyleSheet.create({
  sign: { width: 72, height: 72, borderRadius: 20 },
  mark: { alignItems: 'center', justifyContent: 'center' },
  badge: { paddingHorizontal: 10, paddingVertical: 5, borderRadius: 12 },
  value: { flexShrink: 1, textAlign: 'right' },
  coming: { opacity: 0.62 },
});
