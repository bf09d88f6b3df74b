import { PageNotFound } from '@/apps/korvel/components/shell/root/PageNotFound';

export default function NotFoundRoute() {
  return <PageNotFound />;
}
