-- Pictures that anyone may see: logos on receipts, product photos. They lie under "<business>/…", and only
-- people of that business put them there.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values (
  'korvel-public-media', 'korvel-public-media', true, 10 * 1024 * 1024, '{image/jpeg,image/png,image/webp}'
);

create function korvel.owns_media(p_bucket text, p_name text) returns boolean
language sql stable set search_path = '' as $$
  select p_bucket = 'korvel-public-media'
    and split_part(p_name, '/', 1) in (select business::text from korvel.writable_businesses() business)
$$;
grant execute on function korvel.owns_media to authenticated;

create policy "korvel media: read" on storage.objects for select to authenticated
  using (korvel.owns_media(bucket_id, name));
create policy "korvel media: add" on storage.objects for insert to authenticated
  with check (korvel.owns_media(bucket_id, name));
create policy "korvel media: replace" on storage.objects for update to authenticated
  using (korvel.owns_media(bucket_id, name));
create policy "korvel media: remove" on storage.objects for delete to authenticated
  using (korvel.owns_media(bucket_id, name));
