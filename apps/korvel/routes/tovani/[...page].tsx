export { default } from '@/apps/korvel/routes/tovani/index';
