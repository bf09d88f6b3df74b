import { startApp } from '@/platform/start';
import { loadFirstTexts } from '@/ui/language/languageSetting';

startApp(loadFirstTexts());
