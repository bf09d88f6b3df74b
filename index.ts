import '@/platform/start';
