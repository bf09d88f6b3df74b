-- Every batch that an item ever had stayed in its stock, which is written and sent with each of its sales: after three years
-- of fresh bread, a thousand. Of those that are used up the last thirty stay, for goods that come back; devices do the same.
create or replace function korvel.count_lots(p_lots jsonb, p_movements jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  counted jsonb := p_lots;
  change record;
  lot jsonb;
begin
  for change in
    select movement ->> 'type' as type, entry ->> 'lotId' as id, (entry ->> 'quantityDelta')::numeric as delta,
      entry -> 'details' as details, movement ->> 'createdAt' as at
    from jsonb_array_elements(p_movements) movement, jsonb_array_elements(movement -> 'lots') entry
  loop
    lot := coalesce(counted -> change.id, jsonb_build_object(
      'quantity', 0, 'received', 0, 'sold', 0, 'transferred', 0, 'source', 'adjustment', 'receivedAt', change.at
    )) || coalesce(change.details, '{}');
    counted := counted || jsonb_build_object(change.id, lot || jsonb_build_object(
      'quantity', (lot ->> 'quantity')::numeric + change.delta,
      'received', (lot ->> 'received')::numeric
        + case when change.type in ('sale', 'void_reversal') then 0 else greatest(change.delta, 0) end,
      'sold', (lot ->> 'sold')::numeric - case when change.type in ('sale', 'void_reversal') then change.delta else 0 end,
      'transferred', (lot ->> 'transferred')::numeric - case change.type when 'transfer_out' then change.delta else 0 end
    ));
  end loop;
  if (select count(*) > 60 from jsonb_object_keys(counted)) then
    counted := (
      select jsonb_object_agg(key, value) from (
        select known.*, (value ->> 'quantity')::numeric = 0 as is_spent, row_number() over (
          partition by (value ->> 'quantity')::numeric = 0 order by value ->> 'receivedAt' desc
        ) as place from jsonb_each(counted) known
      ) ranked where not is_spent or place <= 30
    );
  end if;
  return counted;
end
$$;
