-- Counts of what lies on the shelves: staff count on one device while the shop sells, the owner decides on another.
do $$
declare
  name text;
begin
  foreach name in array '{korvel_stock_counts,korvel_stock_count_lines}'::text[] loop
    execute format(
      'create table public.%1$I (
         id uuid primary key,
         business_id uuid not null references public.korvel_businesses on delete cascade,
         branch_id uuid not null,
         record jsonb not null,
         updated_at timestamptz not null,
         foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
       );
       create index on public.%1$I (business_id, branch_id, updated_at desc);', name
    );
    perform korvel.share_with_members(name);
    perform korvel.write_with_right(name, '{insert,update,delete}', '{stock_count.manage}');
    perform korvel.sync_table(name, '{inventory}');
  end loop;
end
$$;
