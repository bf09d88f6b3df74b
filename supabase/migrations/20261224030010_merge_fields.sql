-- Two copies of a record that were changed apart become one, by the rule that devices follow as well: what the sender
-- changed since `p_base` is the sender's, everything else stays as it is here. Lists of things with ids are merged thing
-- by thing, and what either side removed stays away.

create function korvel.is_list_of_items(p_list jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select jsonb_typeof(p_list) = 'array' and (
    select count(*) filter (where jsonb_typeof(item -> 'id') in ('string', 'number')) = count(*)
      and count(distinct item -> 'id') = count(*)
    from jsonb_array_elements(case jsonb_typeof(p_list) when 'array' then p_list else '[]' end) item
  )
$$;

create function korvel.items_of(p_list jsonb) returns table (id jsonb, item jsonb, place bigint)
language sql immutable set search_path = '' as $$
  select item -> 'id', item, place from jsonb_array_elements(coalesce(p_list, '[]')) with ordinality found(item, place)
$$;

create function korvel.merge_items(p_base jsonb, p_mine jsonb, p_theirs jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  is_reordered boolean := (
    select array_agg(mine.id order by mine.place) <> array_agg(mine.id order by base.place)
    from korvel.items_of(p_mine) mine join korvel.items_of(p_base) base using (id)
  );
begin
  return (
    select coalesce(jsonb_agg(merged order by place, later_place) filter (where merged is not null), '[]')
    from (
      select
        case
          when mine.item is not null and theirs.item is not null
            then korvel.merge_fields(base.item, mine.item, theirs.item)
          when base.item is null then coalesce(mine.item, theirs.item)
        end as merged,
        case when is_reordered then mine.place else theirs.place end as place,
        case when is_reordered then theirs.place else mine.place end as later_place
      from korvel.items_of(p_mine) mine
      full join korvel.items_of(p_theirs) theirs using (id)
      left join korvel.items_of(p_base) base using (id)
    ) items
  );
end
$$;

create function korvel.merge_field(p_base jsonb, p_mine jsonb, p_theirs jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
begin
  return case
    when p_mine is not distinct from p_base then p_theirs
    when p_theirs is not distinct from p_base then p_mine
    when korvel.is_list_of_items(p_mine) and korvel.is_list_of_items(p_theirs)
      and coalesce(korvel.is_list_of_items(p_base), true) then korvel.merge_items(p_base, p_mine, p_theirs)
    else p_mine
  end;
end
$$;

create function korvel.merge_fields(p_base jsonb, p_mine jsonb, p_theirs jsonb) returns jsonb
language sql immutable set search_path = '' as $$
  select coalesce(jsonb_object_agg(field, merged) filter (where merged is not null), '{}')
  from (select jsonb_object_keys(p_mine) union select jsonb_object_keys(p_theirs)) fields(field)
  cross join lateral korvel.merge_field(p_base -> field, p_mine -> field, p_theirs -> field) merged
$$;

grant execute on function
  korvel.is_list_of_items, korvel.items_of, korvel.merge_items, korvel.merge_field, korvel.merge_fields
to authenticated;
