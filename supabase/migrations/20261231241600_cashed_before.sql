-- A check that was marked as cashed before anybody noted when something was said of it: that was the last word.
create or replace function korvel.check_said_at(p_payment jsonb) returns text language sql immutable set search_path = '' as $$
  select coalesce(p_payment ->> 'saidAt', p_payment ->> 'encashedAt', p_payment #>> '{check,history,-1,at}', '')
$$;
