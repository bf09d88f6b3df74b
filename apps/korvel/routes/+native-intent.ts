export { redirectSystemPath } from '@/apps/korvel/services/shell/deepLinks';
