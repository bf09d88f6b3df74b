-- From how many minutes on a kitchen's tickets are late: one record a branch, under the branch's own id.
select korvel.record_table('korvel_kitchen_sla', 'food_service', '{
  "read": ["pos.use", "products.manage", "inventory.manage", "dashboard.view", "reports.view"],
  "add": ["pos.use"], "change": ["pos.use"], "remove": []
}', 'sales');
