-- Who sits at a till stands in `korvel_seats`: a second list of the same, which only cashiers with an account were in, is gone.
drop function
  public.ortano_acquire_cashier_session, public.ortano_touch_cashier_session, public.ortano_release_cashier_session;
delete from korvel.kinds where table_name = 'korvel_cashier_sessions';
drop table public.korvel_cashier_sessions;
