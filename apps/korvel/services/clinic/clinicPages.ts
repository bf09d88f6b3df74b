import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/clinic',
  title: 'Patients',
  opens: [clinicRights.view],
  adds: 'customers.add',
  picture: 'patients',
  isOfTrade: true,
  menu: { icon: 'HeartPulse' },
});

page({
  route: '/korvel/clinic-appointments',
  title: 'Appointments & Visits',
  opens: [clinicRights.view],
  picture: 'appointments',
  isOfTrade: true,
  menu: { icon: 'CalendarDays' },
});

page({
  route: '/korvel/clinic-services',
  title: 'Services & Providers',
  opens: ['products.manage', clinicRights.setHours],
  picture: 'services',
  isOfTrade: true,
  menu: { icon: 'FlaskConical' },
});
