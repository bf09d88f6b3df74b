import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { ChoiceRow, ToggleRow } from '@/apps/korvel/components/settings/SettingRows';
import { useDisplayBackground } from '@/apps/korvel/components/shell/frame/useDisplayBackground';
import { usePaperShortcuts } from '@/apps/korvel/components/shell/frame/usePaperShortcuts';
import { WorkspaceBackground } from '@/apps/korvel/components/shell/frame/WorkspaceBackground';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import {
  DISPLAY_BACKGROUNDS,
  type DisplayBackgroundOption,
} from '@/apps/korvel/services/settings/displayBackgrounds';
import { displayPreferenceService } from '@/apps/korvel/services/settings/displayPreferenceService';
import { duvozozDashboardPreferenceService } from '@/apps/korvel/services/settings/duvozozDashboardPreferenceService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { type KorvelLanguage, useKorvelLanguage } from '@/ui/language/languageSetting';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { SettingsPage } from './SettingsPage';

const LANGUAGES: ReadonlyArray<{ key: KorvelLanguage; label: string }> = [
  { key: 'english', label: 'English' },
  { key: 'filipino', label: 'Filipino' },
];
const KINDS: ReadonlyArray<{ key: DisplayBackgroundOption['kind']; label: string }> = [
  { key: 'gradient', label: 'Pastel Gradients' },
  { key: 'solid', label: 'Solid Pastels' },
];
const TILE = { width: 130, height: 84 };
const ICONS = ['#0D9488', '#2563EB', '#EA580C'];

export function DisplayTab() {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const { language, setLanguage } = useKorvelLanguage();
  const chosen = useDisplayBackground();
  const [kind, setKind] = useState(chosen.kind);
  const { act } = useAction<'save'>(sayFailure('This was not saved.'));

  const choose = (id: string) =>
    act('save', async () => {
      if (id !== chosen.id) await displayPreferenceService.set(businessId, branchId, id);
    });

  return (
    <SettingsPage>
      <KitSectionCard title="Language">
        <ChoiceRow
          label="All screens and papers of this device"
          hint="Choose clear English or concise Filipino guidance. Familiar product terms stay consistent in Filipino mode."
          options={LANGUAGES}
          chosen={language}
          onChoose={setLanguage}
        />
      </KitSectionCard>
      <KitSectionCard title="Workspace Background">
        <View style={atoms.gapMd}>
          <ChoiceRow
            label="Behind the screens of this branch"
            options={KINDS}
            chosen={kind}
            onChoose={setKind}
          />
          <View role="radiogroup" style={atoms.wrapMd}>
            {DISPLAY_BACKGROUNDS.filter((option) => option.kind === kind).map((option) => (
              <BackgroundOption
                key={option.id}
                option={option}
                isChosen={option.id === chosen.id}
                onPress={() => choose(option.id)}
              />
            ))}
          </View>
          <AppText muted variant="caption">
            Saved on this device for offline use.
          </AppText>
        </View>
      </KitSectionCard>
      {vertical.quotesOnPaper ? <PaperShortcuts /> : null}
    </SettingsPage>
  );
}

function PaperShortcuts() {
  const { businessId, branchId } = useBusinessWorkspace();
  const isShown = usePaperShortcuts() ?? true;
  const { action, act } = useAction<'save'>(sayFailure('This was not saved.'));
  return (
    <KitSectionCard title="Duvozoz Dashboard">
      <ToggleRow
        label="Document generator quick links"
        hint="Show the shortcuts to a new quotation, statement and receipt at the bottom of the dashboard. Saved offline for this branch."
        value={isShown}
        disabled={action !== null}
        onToggle={() =>
          act('save', () => duvozozDashboardPreferenceService.set(businessId, branchId, !isShown))
        }
      />
    </KitSectionCard>
  );
}

interface BackgroundOptionProps {
  option: DisplayBackgroundOption;
  isChosen: boolean;
  onPress: () => void;
}

function BackgroundOption({ option, isChosen, onPress }: BackgroundOptionProps) {
  return (
    <Tappable
      role="radio"
      aria-checked={isChosen}
      aria-label={fillText('Use {label} background', { label: option.label })}
      onPress={onPress}
      style={[styles.option, isChosen && atoms.chosen]}
    >
      <View style={styles.preview}>
        <WorkspaceBackground option={option} {...TILE} />
        {ICONS.map((color) => (
          <View key={color} style={styles.plate}>
            <View style={[styles.dot, { backgroundColor: color }]} />
          </View>
        ))}
      </View>
      <AppText translate={false} numberOfLines={1} style={[styles.name, isChosen && styles.nameChosen]}>
        {isChosen ? `✓ ${option.label}` : option.label}
      </AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  option: {
    width: TILE.width + 8,
    padding: 3,
    gap: 4,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  preview: {
    ...TILE,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.sm,
    borderRadius: radii.sm,
    overflow: 'hidden',
  },
  plate: {
    width: 30,
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.sm,
    backgroundColor: 'rgba(255,255,255,0.86)',
  },
  dot: { width: 12, height: 12, borderRadius: 6 },
  name: { paddingHorizontal: 4, paddingBottom: 2, fontSize: 12, lineHeight: 17 },
  nameChosen: { color: colors.brandDark, fontWeight: fontWeight.bold },
});
