// A carinderia's board and a small restaurant's menu, then what the kitchen takes from its shelves.
export const restaurantShelves = `
# Silog at Almusal | meal | made to order
Tapsilog | | plate | 120
Tocilog | | plate | 105
Longsilog | | plate | 105
Bangsilog | | plate | 125
Hotsilog | | plate | 85
Lugaw | | bowl | 35
Arroz Caldo with Egg | | bowl | 65
Champorado | | bowl | 45

# Ulam | meal | made to order
Chicken Adobo | | serving | 85
Pork Adobo | | serving | 90
Sinigang na Baboy | | serving | 110
Bulalo | | serving | 180
Kare-Kare | | serving | 160
Menudo | | serving | 80
Caldereta | | serving | 120
Lechon Kawali | | serving | 130
Pork Sisig | | serving | 150
Pinakbet | | serving | 70
Ginisang Monggo | | serving | 45
Tortang Talong | | serving | 45
Fried Bangus | | serving | 95
Fried Chicken | | pcs | 75

# Pancit at Merienda | meal | made to order
Pancit Canton | | serving | 70
Pancit Bihon | | serving | 65
Pancit Palabok | | serving | 80
Lomi | | bowl | 70
Lumpiang Shanghai | 6 pcs | serving | 75
Siomai | 4 pcs | serving | 35
French Fries | | serving | 60
Turon | | pcs | 15
Halo-Halo | | glass | 85
Leche Flan | | slice | 45

# Kanin | rice | made to order
Plain Rice | | cup | 15
Garlic Rice | | cup | 25
Java Rice | | cup | 30

# Inumin | cup | made to order
Iced Tea | 16 oz | glass | 35

# Inumin | cup
Softdrink | 237 mL | bottle | 25
Softdrink | 1.5 L | bottle | 95
Bottled Water | 350 mL | bottle | 20
Beer | 330 mL | bottle | 70

# Sangkap ng Kusina | package
Bigas | | kg |
Baboy, Kasim | | kg |
Baboy, Liempo | | kg |
Manok, Whole | | kg |
Baka | | kg |
Bangus | | kg |
Itlog | | pcs |
Mantika | | L |
Toyo | | L |
Suka | | L |
Patis | | L |
Asukal | | kg |
Asin | | kg |
Harina | | kg |
Bawang | | kg |
Sibuyas | | kg |
Luya | | kg |
Kamatis | | kg |
Talong | | kg |
Pancit Canton Noodles | | kg |

# Pambalot | package
Food Container, Plastic | 25 pcs | pack |
Paper Bowl with Lid | 25 pcs | pack |
Plastic Spoon and Fork | 25 pairs | pack |
Sando Bag, Medium | 100 pcs | pack |
Table Napkin | 100 pcs | pack |
`;
