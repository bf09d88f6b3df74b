export { ReceiptEditorScreen as default } from '@/apps/korvel/screens/settings/ReceiptEditorScreen';
