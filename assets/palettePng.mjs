// PNG files with a palette of 256 colours: flat drawings look the same in them and take a quarter of the space.
import { crc32, deflateSync } from 'node:zlib';

const channels = [0, 1, 2, 3];

/** Splits the colours where they differ most, until there are 256 groups of like ones. */
function groupColours(counts) {
  const colours = [...counts].map(([key, count]) => ({
    key,
    count,
    rgba: [key >>> 24, (key >>> 16) & 255, (key >>> 8) & 255, key & 255],
  }));
  const describe = (members) => {
    const spread = channels.map((channel) => {
      const values = members.map(({ rgba }) => rgba[channel]);
      return values.reduce((a, b) => Math.max(a, b)) - values.reduce((a, b) => Math.min(a, b));
    });
    const widest = spread.indexOf(Math.max(...spread));
    const weight = members.reduce((sum, { count }) => sum + count, 0);
    return { members, widest, cost: spread[widest] * Math.sqrt(weight) };
  };
  const groups = [describe(colours)];
  while (groups.length < 256) {
    const index = groups.reduce((best, group, at) => (group.cost > groups[best].cost ? at : best), 0);
    const { members, widest, cost } = groups[index];
    if (cost === 0) break;
    members.sort((a, b) => a.rgba[widest] - b.rgba[widest]);
    const low = members[0].rgba[widest];
    const middle = (low + members.at(-1).rgba[widest]) / 2;
    const cut = members.findIndex(({ rgba }) => rgba[widest] > middle);
    groups.splice(index, 1, describe(members.slice(0, cut)), describe(members.slice(cut)));
  }
  return groups.map(({ members }) => members);
}

const average = (members) => {
  const weight = members.reduce((sum, { count }) => sum + count, 0);
  return channels.map((channel) =>
    Math.round(members.reduce((sum, { rgba, count }) => sum + rgba[channel] * count, 0) / weight),
  );
};

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type), data]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(data.length, 0);
  frame.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)]);
}

/** `pixels` are RGBA, row by row, of a square. */
export function palettePng(pixels, side) {
  const keys = Array.from({ length: side * side }, (_, at) =>
    // What cannot be seen has no colour.
    pixels[4 * at + 3] === 0 ? 0 : pixels.readUInt32BE(4 * at),
  );
  const counts = new Map();
  for (const key of keys) counts.set(key, (counts.get(key) ?? 0) + 1);
  // See-through colours first: the list of their opacities can then be short.
  const groups = groupColours(counts)
    .map((members) => ({ members, rgba: average(members) }))
    .sort((a, b) => a.rgba[3] - b.rgba[3]);
  const indexOf = new Map(groups.flatMap(({ members }, index) => members.map(({ key }) => [key, index])));

  const rows = Buffer.alloc(side * (side + 1));
  for (const [at, key] of keys.entries()) {
    rows[Math.floor(at / side) * (side + 1) + 1 + (at % side)] = indexOf.get(key);
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(side, 0);
  header.writeUInt32BE(side, 4);
  header.set([8, 3, 0, 0, 0], 8);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('PLTE', Buffer.from(groups.flatMap(({ rgba }) => rgba.slice(0, 3)))),
    chunk('tRNS', Buffer.from(groups.map(({ rgba }) => rgba[3]).filter((opacity) => opacity < 255))),
    chunk('IDAT', deflateSync(rows, { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}
