-- Two branches write the history of a transfer. Neither takes away what the other has said.
create function korvel.keep_history() returns trigger language plpgsql set search_path = '' as $$
begin
  if auth.uid() is not null and not new.history @> old.history then
    raise exception 'The history of a transfer only grows.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger keep_history before update of history on public.korvel_inventory_transfers
  for each row execute function korvel.keep_history();
