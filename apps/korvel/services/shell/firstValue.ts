/** A route parameter may stand in a link several times; the first one counts. */
export function firstValue(parameter: string | string[] | undefined): string | undefined {
  return Array.isArray(parameter) ? parameter[0] : parameter;
}
