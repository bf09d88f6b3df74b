/*
 * Checks what becomes of a business's logo: how the drawing is taken out of a data address, how a
 * browser shows the same address, and what stands in when a picture fails. Both variants of
 * LogoPicture are imported under different names, so one run covers the phone and the browser.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { Image } from 'react-native';
import { BusinessLogo } from './BusinessLogo';
import { drawingIn } from './LogoPicture';
import { LogoPicture as LogoInBrowser } from './LogoPicture.web';

/**
 * The ñ takes two bytes in UTF-8, so the base64 case passes only if the bytes are decoded as UTF-8
 * after atob.
 */
const DRAWING = '<svg xmlns="http://www.w3.org/2000/svg"><text>Niña</text></svg>';

test.each([
  ['written out', `data:image/svg+xml;utf8,${encodeURIComponent(DRAWING)}`, DRAWING],
  ['in base64', `data:image/svg+xml;base64,${Buffer.from(DRAWING).toString('base64')}`, DRAWING],
  ['of another kind', 'data:image/png;base64,iVBORw0KGgo=', undefined],
  ['damaged', 'data:image/svg+xml,%E0%A4%A', undefined],
])('a phone finds the drawing in a logo that is %s', (_kind, uri, drawing) => {
  expect(drawingIn(uri)).toBe(drawing);
});

test('a browser shows an uploaded logo, and a drawing as a picture in which nothing runs', () => {
  const uri = `data:image/svg+xml,${encodeURIComponent('<svg onload="steal()"/>')}`;
  render(<LogoInBrowser uri={uri} style={{}} onError={() => {}} />);
  expect(screen.UNSAFE_getByType(Image).props.source).toEqual({ uri });
});

test('a logo that cannot be shown gives way to that of the trade, until there is another', () => {
  const shown = () => screen.UNSAFE_getByType(Image).props.source;
  const { rerender } = render(<BusinessLogo uri="https://shop.example/a.png" other={7} />);
  // BusinessLogo remembers the address that failed, not merely that one did, so b.png gets its own
  // try.
  fireEvent(screen.UNSAFE_getByType(Image), 'error');
  expect(shown()).toBe(7);
  rerender(<BusinessLogo uri="https://shop.example/b.png" other={7} />);
  expect(shown()).toEqual({ uri: 'https://shop.example/b.png' });
});
