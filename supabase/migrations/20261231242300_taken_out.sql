-- An order from a shop's link is taken out by the till's own word for it. By another one its open bills could not be drawn, those of
-- the counter neither. Both functions are as they were otherwise.
do $$
declare
  writer regproc;
  before text;
begin
  foreach writer in array array['korvel.accept_online_order', 'public.korvel_distribution_order_action']::regproc[] loop
    before := pg_get_functiondef(writer);
    if before not like '%''takeout''%' then
      raise exception '% has changed.', writer;
    end if;
    execute replace(before, '''takeout''', '''take_out''');
  end loop;
end
$$;
