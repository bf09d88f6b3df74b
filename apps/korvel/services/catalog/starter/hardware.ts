// A hardware store's first orders: what masons, carpenters, plumbers and electricians ask for.
export const hardwareShelves = `
# Semento at Masonry | hammer
Portland Cement | 40 kg | bag | 258
Masonry Cement | 40 kg | bag | 236
Hollow Block | 4 in | pcs | 17
Hollow Block | 6 in | pcs | 21
Washed Sand | | sack | 48
Gravel, 3/4 | | sack | 55
Skim Coat | 20 kg | bag | 395
Tile Adhesive | 25 kg | bag | 295
Tile Grout, White | 2 kg | pack | 68
Waterproofing Compound | 1 kg | pack | 95

# Bakal | tool
Deformed Bar, 9 mm | 6 m | pcs | 138
Deformed Bar, 10 mm | 6 m | pcs | 172
Deformed Bar, 12 mm | 6 m | pcs | 248
Deformed Bar, 16 mm | 6 m | pcs | 438
Angle Bar, 1 × 1 × 3 mm | 6 m | pcs | 485
Flat Bar, 1 × 3 mm | 6 m | pcs | 265
C-Purlin, 2 × 4 × 1.2 mm | 6 m | pcs | 640
Tubular, 2 × 2 × 1.2 mm | 6 m | pcs | 690
Tie Wire No. 16 | | kg | 88
Welding Rod 6013 | | kg | 135

# Yero at Bubong | package
Corrugated GI Sheet, Gauge 26 | 8 ft | pcs | 365
Corrugated GI Sheet, Gauge 26 | 10 ft | pcs | 455
Rib-Type Long Span, 0.4 mm | | m, cut | 335
Ridge Roll, Pre-Painted | 8 ft | pcs | 245
Gutter, Pre-Painted | 8 ft | pcs | 345
Tekscrew for Steel | 2 1/2 in | pcs | 2.5
Umbrella Nail | | kg | 98
Roof Sealant | 250 mL | can | 195
Insulation Foam, 5 mm | | m | 62

# Kahoy at Plywood | chair
Marine Plywood, 4 × 8 ft | 5 mm | pcs | 425
Marine Plywood, 4 × 8 ft | 12 mm | pcs | 985
Marine Plywood, 4 × 8 ft | 18 mm | pcs | 1480
Fiber Cement Board, 4 × 8 ft | 4.5 mm | pcs | 465
Coco Lumber, 2 × 2 | 10 ft | pcs | 92
Coco Lumber, 2 × 3 | 10 ft | pcs | 138
Good Lumber, 2 × 3 | 10 ft | pcs | 295
Common Nail, 1 1/2 in | | kg | 82
Common Nail, 2 1/2 in | | kg | 78
Common Nail, 4 in | | kg | 78
Concrete Nail, 3 in | | kg | 135
Finishing Nail, 1 1/2 in | | kg | 95
Wood Glue | 250 g | bottle | 78

# Pintura | paint
Flat Latex, White | 4 L | can | 645
Semi-Gloss Latex, White | 4 L | can | 765
Quick-Dry Enamel, White | 1 L | can | 225
Quick-Dry Enamel, White | 4 L | can | 810
Red Oxide Primer | 1 L | can | 185
Acrylic Concrete Sealer | 4 L | can | 560
Paint Thinner | 1 L | bottle | 98
Paint Brush | 2 in | pcs | 45
Paint Brush | 4 in | pcs | 88
Paint Roller with Tray | 7 in | set | 135
Sandpaper No. 100 | | pcs | 18
Masking Tape | 1 in | roll | 38

# Tubero | bottle
PVC Pipe, Blue, 1/2 in | 3 m | pcs | 98
PVC Pipe, Blue, 3/4 in | 3 m | pcs | 132
PVC Elbow, Blue | 1/2 in | pcs | 12
PVC Tee, Blue | 1/2 in | pcs | 15
PVC Coupling, Blue | 1/2 in | pcs | 10
Sanitary Pipe, Orange, 2 in | 3 m | pcs | 215
Sanitary Pipe, Orange, 4 in | 3 m | pcs | 485
Sanitary Elbow, Orange | 4 in | pcs | 88
PVC Cement | 100 mL | can | 68
Teflon Tape | 1/2 in | roll | 15
Brass Faucet | 1/2 in | pcs | 175
Plastic Faucet | 1/2 in | pcs | 45
Flexible Hose, Lavatory | 18 in | pcs | 92
Garden Hose | 5/8 in | m | 32
Water Closet Set, White | | set | 3450

# Kuryente | bulb
THHN Wire, 2.0 mm² | | m | 24
THHN Wire, 3.5 mm² | | m | 37
THHN Wire, 5.5 mm² | | m | 58
Duplex Cord, Flat No. 18 | | m | 18
Universal Outlet, Two-Gang | | set | 98
Switch, One-Gang | | set | 72
Circuit Breaker, 20 A | | pcs | 385
Circuit Breaker, 30 A | | pcs | 385
Utility Box, PVC | | pcs | 22
Flexible Conduit | 1/2 in | m | 14
Electrical Tape | 16 m | roll | 42
LED Bulb | 9 W | pcs | 95
LED Bulb | 12 W | pcs | 125
Extension Cord, 3 Outlets | 3 m | pcs | 225

# Gamit at Kandado | tool
Claw Hammer | 16 oz | pcs | 245
Steel Tape Measure | 5 m | pcs | 125
Pliers | 8 in | pcs | 165
Screwdriver, Reversible | 6 in | pcs | 85
Hacksaw Blade | 12 in | pcs | 48
Cutting Disc | 4 in | pcs | 38
Shovel, Pointed | | pcs | 325
Cotton Gloves | | pair | 22
Padlock | 40 mm | pcs | 145
Door Knob, Cylindrical | | set | 365
Door Hinge | 3 × 3 in | pair | 48
Barrel Bolt | 3 in | pcs | 35
`;
