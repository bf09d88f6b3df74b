import { PageNotFound } from '@/apps/korvel/components/shell/PageNotFound';

export default function NotFoundRoute() {
  return <PageNotFound />;
}
