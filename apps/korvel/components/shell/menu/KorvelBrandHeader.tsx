import { type ImageSourcePropType, StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ShellIcX } from '@/ui/icons/shellIcons';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';
import { StoreLogo } from './StoreLogo';
import { sidebarFocus } from './sidebarStyles';

export type SidebarVariant = 'rail' | 'expanded' | 'drawer';

export interface KorvelBrandHeaderProps {
  variant: SidebarVariant;
  brandName: string;
  brandFontSize: number;
  /** False keeps the room of the texts free until the workspace is known. */
  brandReady: boolean;
  roleLabel: string;
  logoSource?: ImageSourcePropType;
  onCloseDrawer: () => void;
}

export function KorvelBrandHeader(props: KorvelBrandHeaderProps) {
  const { variant, brandName, brandFontSize, brandReady, roleLabel, logoSource, onCloseDrawer } = props;
  const isRail = variant === 'rail';
  return (
    <View style={[styles.header, isRail && styles.inRail]}>
      <StoreLogo
        width={isRail ? 60 : 72}
        height={isRail ? 58 : 64}
        source={logoSource}
        padding={6}
        glow
        groundShadow
        accessibilityLabel="Business module logo"
      />
      {isRail ? null : (
        <View style={[atoms.fill, { opacity: brandReady ? 1 : 0 }]}>
          <AppText
            translate={false}
            numberOfLines={6}
            adjustsFontSizeToFit
            minimumFontScale={0.72}
            style={[styles.name, { fontSize: brandFontSize, lineHeight: brandFontSize + 3 }]}
          >
            {brandName}
          </AppText>
          <AppText numberOfLines={1} style={styles.role}>
            {roleLabel}
          </AppText>
        </View>
      )}
      {variant === 'drawer' ? (
        <Tappable aria-label="Close menu" onPress={onCloseDrawer} style={[styles.close, sidebarFocus]}>
          <ShellIcX color={colors.textOnBrand} size={20} />
        </Tappable>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm, paddingVertical: spacing.sm },
  inRail: { justifyContent: 'center' },
  name: { color: colors.textOnBrand, fontWeight: fontWeight.bold },
  role: { color: colors.sidebarLabelSoft, fontSize: fontSize.caption, lineHeight: 15 },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: radii.md },
});
