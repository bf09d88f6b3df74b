// The goods of a neighbourhood bakery: what it has in its glass case each morning, its cakes, and what it
// bakes them from.
export const bakeryShelves = `
# Tinapay | bread
Pandesal | | pcs | 3
Pandesal, Malunggay | | pcs | 4
Pan de Coco | | pcs | 8
Spanish Bread | | pcs | 8
Monay | | pcs | 8
Putok | | pcs | 8
Kababayan | | pcs | 7
Pan de Regla | | pcs | 8
Cheese Bread | | pcs | 10
Ensaymada | | pcs | 15
Cinnamon Roll | | pcs | 20
Tasty (Loaf Bread) | 450 g | loaf | 60
Raisin Loaf | 450 g | loaf | 75
Burger Buns | 6 pcs | pack | 45
Hotdog Buns | 6 pcs | pack | 45

# Cakes at Pastries | cake
Mamon | | pcs | 18
Taisan | | pcs | 55
Cupcake | | pcs | 12
Egg Pie | | slice | 25
Buko Pie | | whole | 260
Brownies | | pcs | 20
Crinkles | | pcs | 10
Hopia, Monggo | 10 pcs | pack | 55
Leche Flan | | tub | 95
Chocolate Cake | 8 in | whole | 480
Mocha Roll | | whole | 320
Ube Cake | 8 in | whole | 550
Birthday Candle | | pcs | 10

# Pasalubong | gift
Biscocho | | pack | 55
Otap | | pack | 65
Polvoron | 10 pcs | pack | 60
Toasted Bread | | pack | 35

# Inumin | cup
3-in-1 Coffee | | cup | 15
Softdrink | 237 mL | bottle | 18
Bottled Water | 350 mL | bottle | 15

# Sangkap ng Panadero | package
Bread Flour | 25 kg | sack |
Cake Flour | 25 kg | sack |
White Sugar | 50 kg | sack |
Brown Sugar | 50 kg | sack |
Instant Yeast | 500 g | pack |
Shortening | | kg |
Margarine | | kg |
Butter | 225 g | bar |
Itlog | | tray |
Evaporated Milk | 370 mL | can |
Condensed Milk | 300 mL | can |
Baking Powder | | kg |
Desiccated Coconut | | kg |
Monggo | | kg |
Cheese | 165 g | box |
Cocoa Powder | 500 g | pack |

# Pambalot | package
Paper Bag No. 4 | 100 pcs | pack |
Loaf Bag | 100 pcs | pack |
Cake Box | 10 in | pcs |
Cake Board | 10 in | pcs |
`;
