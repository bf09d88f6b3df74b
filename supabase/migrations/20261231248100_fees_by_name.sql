-- A customer reads each fee and each discount by the name that the till gave it: a gift wrap was called a delivery fee.
create or replace function korvel.terms_by_now(p_before jsonb, p_order jsonb) returns jsonb
language sql immutable set search_path = '' as $$
  select (p_before - '{discount,minimumTotal}'::text[]) || jsonb_strip_nulls(coalesce(jsonb_object_agg(
    name, case name when 'discount' then value - '{name,idNumber}'::text[] else value end
  ), '{}')) || jsonb_build_object('charges', (
    select coalesce(jsonb_agg(jsonb_build_object(
      'label', coalesce(line #> '{charge,label}', line -> 'name'), 'amount', round((line ->> 'quantity')::numeric * price, 2)
    ) order by (line ->> 'seq')::numeric, place collate "C"), '[]')
    from korvel.standing_lines(p_order) where line ? 'charge'
  ))
  from (
    select distinct on (name) name, said.value
    from jsonb_array_elements(p_order -> 'changes') change, jsonb_each(change -> 'set') said (name, value)
    where not change ? 'of' and name in ('orderType', 'rules', 'discount', 'minimumTotal') and jsonb_typeof(change -> 'set') = 'object'
    order by name, (change ->> 'seq')::numeric desc, change ->> 'id' collate "C" desc
  ) last
$$;
