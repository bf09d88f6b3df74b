import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { allLinksOf } from './appLinks';
import type { LauncherApp } from './apps';
import { CataloguePage } from './CataloguePage';
import { palette } from './cataloguePalette';
import { Chips, GhostButton, LinkButtons, LogoTile } from './catalogueParts';
import type { AndroidOAuthInfo } from './release';

export function AppDetailsScreen({ app }: { app: LauncherApp }) {
  const links = allLinksOf(app);
  const downloads = `${app.name} downloads`;
  return (
    <CataloguePage>
      <View style={styles.column}>
        <View style={atoms.row}>
          <GhostButton caption="All apps" icon="←" onPress={() => router.dismissTo('/apps')} />
        </View>
        <View style={atoms.lineMd}>
          <LogoTile app={app} size={64} />
          <AppText translate={false} variant="title" role="heading" style={[atoms.fill, styles.text]}>
            {app.name}
          </AppText>
        </View>
        <AppText translate={false} style={styles.text}>
          {app.description}
        </AppText>
        <Chips labels={app.features ?? []} />
        <View style={atoms.wrap} aria-label={downloads}>
          <LinkButtons links={links} />
        </View>
        {links.length === 0 ? (
          <AppText translate={false} style={styles.muted}>
            This app has no download or web address yet.
          </AppText>
        ) : null}
        <View style={styles.facts}>
          <Meta caption="Latest Version" value={app.version} />
          <Meta caption="Build" value={app.build} />
          <Meta caption="Platforms" value={app.platforms.join(' · ')} />
          <Meta caption="Last Updated" value={app.lastUpdated} />
        </View>
        {app.androidOAuth ? <OAuthFacts info={app.androidOAuth} /> : null}
      </View>
    </CataloguePage>
  );
}

function Meta({ caption, value }: { caption: string; value?: string }) {
  if (!value) return null;
  return (
    <View style={styles.meta}>
      <AppText translate={false} variant="caption" style={styles.muted}>
        {caption}
      </AppText>
      <AppText translate={false} selectable style={styles.text}>
        {value}
      </AppText>
    </View>
  );
}

/** Shows facts for the one person who registers the app with Google. */
function OAuthFacts({ info }: { info: AndroidOAuthInfo }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <GhostButton
        caption="Google Android OAuth verification"
        icon={isOpen ? '−' : '+'}
        onPress={() => setIsOpen(!isOpen)}
      />
      {isOpen ? (
        <>
          <Meta caption="Package" value={info.packageName} />
          <Meta caption="SHA-1" value={info.sha1} />
        </>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: 720, alignSelf: 'center', gap: 20 },
  text: { color: palette.text },
  muted: { color: palette.muted },
  facts: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: 16,
    paddingTop: 16,
    borderTopWidth: 1,
    borderTopColor: palette.border,
  },
  meta: { minWidth: 140, gap: 2 },
});
