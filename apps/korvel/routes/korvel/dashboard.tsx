export { DashboardHomeScreen as default } from '@/apps/korvel/screens/dashboard/DashboardHomeScreen';
