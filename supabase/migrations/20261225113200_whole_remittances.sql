-- Every till of the branch reads a hand-over and counts its drawer by it: one that somebody wrote past the app has to have
-- the same form, or none of them could.
create function korvel.is_list_of_records(p_list jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select case jsonb_typeof(p_list)
    when 'array' then not exists (select from jsonb_array_elements(p_list) item where jsonb_typeof(item) <> 'object')
    else p_list is null
  end
$$;

create function korvel.require_remitted_cash() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null and not (
    jsonb_typeof(new.record -> 'coveredTransactions') is not distinct from 'array'
    and korvel.is_list_of_records(new.record -> 'coveredTransactions')
    and korvel.is_list_of_records(new.record -> 'deductions')
    and korvel.is_list_of_records(new.record -> 'collections')
    and korvel.is_list_of_records(new.record -> 'openingFloats')
    and korvel.is_list_of_records(new.record -> 'varianceItems')
    and not exists (
      select from jsonb_path_query(new.record, 'lax $.coveredTransactions[*].refunds') refunds
      where not korvel.is_list_of_records(refunds)
    )
    and (tg_table_name <> 'korvel_remittances' or jsonb_typeof(new.record -> 'shift') is not distinct from 'object')
  ) then
    raise exception 'This is no remittance.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger a_whole_record before insert or update on public.korvel_remittances
  for each row execute function korvel.require_remitted_cash();
create trigger a_whole_record before insert or update on public.korvel_remittance_parts
  for each row execute function korvel.require_remitted_cash();
