import { startApp } from '@/platform/app/start';
import { loadFirstTexts } from '@/ui/language/languageSetting';

startApp(loadFirstTexts());
