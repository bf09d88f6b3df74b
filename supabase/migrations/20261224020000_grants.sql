-- A hosted project opens new tables and functions to nobody by itself. Older ones opened them to everybody: from here on
-- both do the same.
alter default privileges in schema public revoke all on tables from authenticated;

-- The edge functions work with every record. Whatever later migrations create is theirs too.
grant all on all tables in schema public to service_role;
grant execute on all functions in schema public, korvel to service_role;
alter default privileges in schema public grant all on tables to service_role;
alter default privileges in schema public grant execute on functions to service_role;
alter default privileges in schema korvel grant execute on functions to service_role;

-- Lets people do with a table what its policies are about. Where they may change some columns only, it stays at those.
create function korvel.grant_by_policies(p_table regclass) returns void
language plpgsql set search_path = '' as $$
declare
  command text;
begin
  for command in
    select distinct case polcmd when 'r' then 'select' when 'a' then 'insert' when 'w' then 'update' else 'delete' end
    from pg_policy
    where polrelid = p_table and polpermissive and polcmd <> '*' and 'authenticated'::regrole = any(polroles)
  loop
    if command = 'delete' or not has_any_column_privilege('authenticated', p_table, command) then
      execute format('grant %s on %s to authenticated', command, p_table);
    end if;
  end loop;
end
$$;

select korvel.grant_by_policies(oid) from pg_class where relnamespace = 'public'::regnamespace and relkind = 'r';

create or replace function korvel.share_with_members(
  p_table text, p_writes text[] default '{insert,update,delete}', p_kind text default null
) returns void language plpgsql set search_path = '' as $$
declare
  is_private constant boolean := exists (
    select from pg_attribute where attrelid = format('public.%I', p_table)::regclass and attname = 'branch_id'
  );
  in_branch constant text := ' and (branch_id is null or branch_id in (select korvel.%s))';
  command text;
begin
  execute format('alter table public.%I enable row level security', p_table);
  execute format(
    'create policy "members read" on public.%I for select to authenticated
       using (business_id in (select korvel.readable_businesses())%s)',
    p_table, case when is_private then format(in_branch, format('visible_branches(%L)', p_kind)) end
  );
  foreach command in array p_writes loop
    execute format(
      'create policy "members %2$s" on public.%1$I for %2$s to authenticated %3$s
         (business_id in (select korvel.writable_businesses())%4$s)',
      p_table, command, case command when 'insert' then 'with check' else 'using' end,
      case when is_private then format(in_branch, 'own_branches()') end
    );
  end loop;
  perform korvel.grant_by_policies(format('public.%I', p_table)::regclass);
end
$$;
