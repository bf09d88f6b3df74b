export { default } from '@/apps/korvel/routes/korvel/preparation';
