import { SettingsPage } from './SettingsPage';
export const SetupImportTab = () => <SettingsPage>{null}</SettingsPage>;
