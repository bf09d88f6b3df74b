-- PostgreSQL counts with "NaN", which is more than any number: a customer with so many points could have every reward, and
-- stock that was once counted so could never be counted again. No device sends it, but whoever calls the cloud by hand can.
do $$
declare
  numbers record;
begin
  for numbers in
    select c.oid::regclass as name, string_agg(format('%I between -1e15 and 1e15', a.attname), ' and ') as are_real
    from pg_class c join pg_attribute a on a.attrelid = c.oid
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r' and a.attnum > 0 and not a.attisdropped
      and a.atttypid = 'numeric'::regtype
      -- The sum of its movements.
      and c.relname <> 'korvel_inventory'
    group by c.oid
  loop
    -- What is there already is not looked at: no shop waits for its old records.
    execute format('alter table %s add constraint real_numbers check (%s) not valid', numbers.name, numbers.are_real);
  end loop;
end
$$;
alter table korvel.stored_value_codes add constraint real_numbers check (amount < 1e15) not valid;

create or replace function korvel.fault_of_movement(p_movement jsonb) returns text
language sql immutable set search_path = '' as $$
  select case
    when korvel.uuid_or_null(p_movement ->> 'productId') is null then 'This movement names no product.'
    when jsonb_typeof(p_movement -> 'quantityDelta') is distinct from 'number' then 'This movement has no quantity.'
    when p_movement ->> 'type' is null or p_movement ->> 'createdAt' is null then 'This movement is not complete.'
    when jsonb_typeof(p_movement -> 'counted') not in ('number', 'null')
      or jsonb_typeof(p_movement -> 'meterDelta') not in ('number', 'null')
      or jsonb_path_exists(p_movement, 'lax $.lots[*].quantityDelta ? (@.type() != "number")')
      then 'This movement has no quantity.'
    when abs((p_movement ->> 'quantityDelta')::numeric) > 1e15 or abs((p_movement ->> 'counted')::numeric) > 1e15
      then 'This movement has too large a quantity.'
  end
$$;
