-- What somebody says of a check holds until somebody says something else of it. A till that pays goods back of the same sale sends
-- the sale as it knows it: a check that the owner had marked as cleared meanwhile was awaited again.

create function korvel.check_said_at(p_payment jsonb) returns text language sql immutable set search_path = '' as $$
  select coalesce(p_payment ->> 'saidAt', p_payment #>> '{check,history,-1,at}', '')
$$;

-- Before `keep_sale`, which asks whether the sender may say anything of a check.
create function korvel.join_checks() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  known public.korvel_transactions;
begin
  select * into known from public.korvel_transactions
  where business_id = new.business_id and branch_id = new.branch_id and local_id = new.local_id for update;
  if jsonb_typeof(known.payment_details) is distinct from 'array' then
    return new;
  end if;
  -- Also where the refund came later, and the cloud has heard of that alone.
  if exists (
    select from jsonb_array_elements(new.payment_details) with ordinality list(given, place)
    join jsonb_array_elements(known.payment_details) with ordinality was(paid, place) using (place)
    where korvel.check_said_at(given) > korvel.check_said_at(paid)
  ) then
    new.updated_at := greatest(new.updated_at, known.updated_at);
  end if;
  new.payment_details := (
    select jsonb_agg(
      case when korvel.check_said_at(paid) > korvel.check_said_at(given) then paid else given end order by place
    )
    from jsonb_array_elements(new.payment_details) with ordinality list(given, place)
    left join jsonb_array_elements(known.payment_details) with ordinality was(paid, place) using (place)
  );
  return new;
end
$$;
create trigger join_checks before insert on public.korvel_transactions
  for each row when (auth.uid() is not null and new.payment_details @> '[{"method": "check"}]')
  execute function korvel.join_checks();
