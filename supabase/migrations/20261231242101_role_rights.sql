-- What each role may do where the owner has not changed it. Written by `npx tsx cloud/roleRights.ts`.
delete from korvel.role_rights where not declared;
insert into korvel.role_rights (role_id, right_key)
select role_id, unnest(rights) from (values
  ('owner', '{
    dashboard.view, pos.use, transactions.view, inventory.manage, products.manage, products.create, products.edit,
    products.archive, inventory.adjust, stock_count.manage, purchase_orders.manage, purchase_orders.create,
    purchase_orders.delete, customers.manage, customers.add, customers.delete, loyalty.manage, membership.manage,
    customer_experience.manage, bills.manage, bills.delete, expenses.manage, expenses.delete, credit.manage, credit.edit,
    remittance.submit, cash.manage, cash.view_actual, remittance.approve, attendance.view, attendance.manage,
    attendance.edit, integrations.manage, learning_hub.view, notifications.view, reports.view, payroll.view,
    payroll.create, payroll.edit, payroll.approve, payroll.manage, roles.manage, settings.manage, store_profile.manage
  }'::text[]),
  ('owner_monitor', '{
    reports.view, payroll.view, remittance.approve
  }'::text[]),
  ('branch_sales_manager', '{
    dashboard.view, pos.use, transactions.view, inventory.manage, products.manage, products.create, products.edit,
    products.archive, inventory.adjust, stock_count.manage, purchase_orders.manage, purchase_orders.create,
    purchase_orders.delete, customers.manage, customers.add, customers.delete, loyalty.manage, membership.manage,
    customer_experience.manage, bills.manage, bills.delete, expenses.manage, expenses.delete, credit.manage, credit.edit,
    remittance.submit, cash.manage, cash.view_actual, remittance.approve, attendance.view, attendance.manage,
    attendance.edit, integrations.manage, learning_hub.view, notifications.view, reports.view, payroll.view,
    payroll.create, payroll.edit
  }'::text[]),
  ('cashier', '{
    dashboard.view, attendance.view, learning_hub.view, notifications.view, pos.use, transactions.view, customers.manage,
    customers.add, loyalty.manage, credit.manage, remittance.submit, integrations.manage
  }'::text[]),
  ('customer_service', '{
    dashboard.view, attendance.view, learning_hub.view, notifications.view, pos.use, customers.manage, customers.add,
    loyalty.manage, membership.manage, customer_experience.manage, remittance.submit
  }'::text[]),
  ('vertical_operator', '{
    dashboard.view, attendance.view, learning_hub.view, notifications.view, customers.manage
  }'::text[]),
  ('schedule_supervisor', '{
    dashboard.view, attendance.view, learning_hub.view, notifications.view
  }'::text[]),
  ('super_admin', '{
    dashboard.view, pos.use, transactions.view, inventory.manage, products.manage, products.create, products.edit,
    products.archive, inventory.adjust, stock_count.manage, purchase_orders.manage, purchase_orders.create,
    purchase_orders.delete, customers.manage, customers.add, customers.delete, loyalty.manage, membership.manage,
    customer_experience.manage, bills.manage, bills.delete, expenses.manage, expenses.delete, credit.manage, credit.edit,
    remittance.submit, cash.manage, cash.view_actual, remittance.approve, attendance.view, attendance.manage,
    attendance.edit, integrations.manage, learning_hub.view, notifications.view, reports.view, payroll.view,
    payroll.create, payroll.edit, payroll.approve, payroll.manage, roles.manage, settings.manage, store_profile.manage
  }'::text[]),
  ('quick_pin', '{
    dashboard.view, pos.use, transactions.view, inventory.manage, products.manage, products.create, products.edit,
    products.archive, inventory.adjust, stock_count.manage, purchase_orders.manage, purchase_orders.create,
    purchase_orders.delete, customers.manage, customers.add, customers.delete, loyalty.manage, membership.manage,
    customer_experience.manage, bills.manage, bills.delete, expenses.manage, expenses.delete, credit.manage, credit.edit,
    remittance.submit, cash.manage, cash.view_actual, remittance.approve, attendance.view, attendance.manage,
    attendance.edit, integrations.manage, learning_hub.view, notifications.view, reports.view
  }'::text[]),
  ('order_taker', '{
    pos.use, remittance.submit
  }'::text[]),
  ('kitchen_display', '{
    orders.prepare
  }'::text[]),
  ('customer_queue_display', '{
    orders.follow
  }'::text[]),
  ('rider', '{
    deliveries.carry
  }'::text[])
) lists (role_id, rights);
