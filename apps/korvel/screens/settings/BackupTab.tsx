import { AppText } from '@/ui/AppText';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { SettingsPage } from './SettingsPage';

export const BackupTab = () => (
  <SettingsPage>
    <KitSectionCard title="Not available yet">
      <AppText muted>Backing up and restoring your data will be here.</AppText>
    </KitSectionCard>
  </SettingsPage>
);
