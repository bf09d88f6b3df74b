-- This is what only the local server needs: the bytes of stored files, and the row changes that sockets wait
-- for.
create schema local;

create table local.blobs (
  object_id uuid primary key references storage.objects on delete cascade,
  bytes bytea not null
);

create table local.changes (
  id bigint generated always as identity primary key,
  table_name text not null,
  operation text not null,
  record jsonb,
  old_record jsonb,
  committed_at timestamptz not null default now()
);

create function local.capture_change() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  insert into local.changes (table_name, operation, record, old_record)
  values (
    tg_table_name,
    tg_op,
    case when tg_op <> 'DELETE' then to_jsonb(new) end,
    case when tg_op <> 'INSERT' then to_jsonb(old) end
  );
  perform pg_notify('local_changes', '');
  return null;
end
$$;
