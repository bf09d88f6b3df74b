/** The cloud judges what a till sends by the rights of those who entered it, and not of whoever sits there by now. */
export const inSeats = <Request extends { setHeader(name: string, value: string): Request }>(
  request: Request,
  seats: string | undefined,
): Request => (seats ? request.setHeader('x-korvel-seat', seats) : request);
