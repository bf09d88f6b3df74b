-- Recipes and measures came with what kitchens have. A clinic's second desk and a laundry's second counter never heard what their
-- services use up, and took nothing out of the stock: they come with the goods now, which every trade has.
do $$
declare
  name text;
begin
  foreach name in array '{korvel_recipes,korvel_unit_conversions}'::text[] loop
    update korvel.kinds set dataset = 'catalog' where table_name = name;
    update korvel.synced_tables set datasets = '{catalog}', dataset_rule = format('%L::text[]', '{catalog}') where table_name = name;
    delete from korvel.changes where table_name = name;
    -- Devices pull them anew.
    execute format('update public.%I set id = id', name);
  end loop;
end
$$;
