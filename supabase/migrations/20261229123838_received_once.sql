-- Pieces of a purchase order are numbered as they arrive, and their movement names them: "purchase:<order>:<line>:0-6". Two phones
-- that confirm the same delivery send two movements, of which each piece counts once, in and out (":back"), in whatever order they
-- come. Its cost, its length and its expiry batch go with the pieces.

create function korvel.purchase_line_in(p_source_id text) returns text language sql immutable set search_path = '' as $$
  select case when p_source_id like 'purchase:%' then
    split_part(p_source_id, ':', 2) || ':' || split_part(p_source_id, ':', 3) || ':' || split_part(p_source_id, ':', 5)
  end
$$;

-- Null where it names none.
create function korvel.pieces_in(p_source_id text) returns numrange language sql immutable set search_path = '' as $$
  select case when p_source_id ~ '^purchase:[^:]+:[^:]+:\d+(\.\d+)?-\d+(\.\d+)?(:back)?$'
    and split_part(split_part(p_source_id, ':', 4), '-', 1)::numeric < split_part(split_part(p_source_id, ':', 4), '-', 2)::numeric
  then numrange(
    split_part(split_part(p_source_id, ':', 4), '-', 1)::numeric, split_part(split_part(p_source_id, ':', 4), '-', 2)::numeric
  ) end
$$;

create index korvel_inventory_purchases on public.korvel_inventory_movements (
  business_id, branch_id, korvel.purchase_line_in(source_id)
) where source_id like 'purchase:%';

create function korvel.count_pieces_once() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  pieces constant numrange := korvel.pieces_in(new.source_id);
  line constant text := korvel.purchase_line_in(new.source_id);
  counted nummultirange;
  part numeric;
begin
  if pieces is null then
    return new;
  end if;
  perform pg_advisory_xact_lock(hashtextextended('purchase ' || line, 0));
  select range_agg(korvel.pieces_in(source_id)) into counted from public.korvel_inventory_movements
  where business_id = new.business_id and branch_id = new.branch_id and source_id like 'purchase:%'
    and korvel.purchase_line_in(source_id) = line and local_id <> new.local_id and korvel.pieces_in(source_id) is not null;
  if counted is null or not counted && pieces then
    return new;
  end if;
  part := (
    select coalesce(sum(upper(missing) - lower(missing)), 0) from unnest(nummultirange(pieces) - counted) missing
  ) / (upper(pieces) - lower(pieces));
  new.quantity_delta := round(new.quantity_delta * part, 6);
  new.meter_delta := round(new.meter_delta * part, 6);
  if jsonb_typeof(new.lots) = 'array' then
    select jsonb_agg(lot || jsonb_build_object('quantityDelta', round((lot ->> 'quantityDelta')::numeric * part, 6))) into new.lots
    from jsonb_array_elements(new.lots) lot where part > 0;
  end if;
  new.record_payload := new.record_payload - 'lots' || jsonb_strip_nulls(jsonb_build_object(
    'quantityDelta', new.quantity_delta, 'meterDelta', new.meter_delta, 'lots', new.lots
  ));
  return new;
end
$$;
create trigger count_pieces_once before insert on public.korvel_inventory_movements
  for each row when (new.source_id like 'purchase:%') execute function korvel.count_pieces_once();
