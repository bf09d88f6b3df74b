-- What a customer has signed is their own word; that they agreed without signing is the word of whoever enters it. A list may ask for
-- less where an item bears a signature: by its kind and ":signed".
create or replace function korvel.asked_to_add(p_growth jsonb, p_change jsonb, p_item jsonb) returns setof jsonb
language sql immutable set search_path = '' as $$
  select distinct case jsonb_typeof(asked) when 'array' then asked else p_change end
  from (
    select case jsonb_typeof(p_growth) when 'object' then p_growth -> name else p_growth end
    from (
      select case
        when jsonb_typeof(p_growth) = 'object' and p_growth ? (p_item ->> 'kind' || ':signed')
          and p_item ->> 'signature' like 'data:image/%' then p_item ->> 'kind' || ':signed'
        else p_item ->> 'kind'
      end
      union all
      select jsonb_object_keys(case jsonb_typeof(p_item -> 'set') when 'object' then p_item -> 'set' else '{}' end)
    ) names (name)
  ) rights (asked)
$$;
update korvel.kinds set grows = jsonb_set(
  grows, '{answers}', grows -> 'answers' || '{"accepted": ["quotations.manage"], "accepted:signed": ["quotations.create"]}'
) where table_name = 'korvel_orders';
