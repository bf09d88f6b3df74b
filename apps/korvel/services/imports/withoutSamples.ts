/**
 * The lists of a file without the lines that came with its template: once somebody has filled in any, they speak of nothing in
 * the shop. The template as it is shows what an import does.
 */
export function withoutSamples<Line>(
  lists: ReadonlyArray<readonly Line[]>,
  isSample: (line: Line) => boolean,
): Line[][] {
  const own = lists.map((lines) => lines.filter((line) => !isSample(line)));
  return own.some((lines) => lines.length > 0) ? own : lists.map((lines) => [...lines]);
}
