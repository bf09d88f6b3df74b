/** The cloud judges what a till sends by the rights of those who entered it, and not of whoever sits there by now. */
export const inSittings = <Request extends { setHeader(name: string, value: string): Request }>(
  request: Request,
  sittings: string | undefined,
): Request => (sittings ? request.setHeader('x-korvel-sitting', sittings) : request);
