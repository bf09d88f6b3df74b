-- Two devices that are apart open one account. A sale opens it with the usual limit: what somebody has decided meanwhile, of
-- this very customer, stays. A device that opened the account itself says when; who changes it, does not.
create function korvel.keep_decided_limit() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  usual constant numeric := coalesce((
    select (record ->> 'defaultCreditLimit')::numeric from public.korvel_credit_settings
    where business_id = new.business_id and branch_id = new.branch_id limit 1
  ), 500);
begin
  if new.credit_limit = usual
    or new.notes = 'Opened from POS utang sale' and new.credit_limit < old.credit_limit
  then
    new.credit_limit := old.credit_limit;
  end if;
  new.created_at := old.created_at;
  -- The sender has to hear of it.
  new.updated_at := now();
  return new;
end
$$;
-- Before `guard_limit`, which asks who may raise it.
create trigger decided_limit before update on public.korvel_credit_accounts
  for each row when (auth.uid() is not null and new.created_at is distinct from old.created_at)
  execute function korvel.keep_decided_limit();
