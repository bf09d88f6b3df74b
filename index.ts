import { startApp } from '@/platform/device/start';
import { loadFirstTexts } from '@/ui/language/languageSetting';

startApp(loadFirstTexts());
