-- Who writes quotations or collects what is owed need not sell at the till.
select korvel.let_device('{korvel_orders}', '{read,add,change}', word) from unnest(
  '{receivables.manage,jobs.manage,quotations.manage,quotations.create}'::text[]
) with ordinality rights (word, place) order by place;
