export { ToLookAtScreen as default } from '@/apps/korvel/screens/cash/ToLookAtScreen';
