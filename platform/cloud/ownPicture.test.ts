import { ownPicture } from './ownPicture';

jest.mock('./cloudProject', () => ({ cloudProject: { address: 'https://shop.example' } }));

test.each([
  'data:image/png;base64,AA==',
  'file:///photos/soap.jpg',
  'https://shop.example/storage/v1/object/public/korvel-public-media/b/logo.png?v=1',
])('%s is shown', (uri) => {
  expect(ownPicture(uri)).toBe(uri);
});

test.each([
  'https://elsewhere.example/seen-by.png',
  '//elsewhere.example/seen-by.png',
  '/\\elsewhere.example/seen-by.png',
  ' https://elsewhere.example/seen-by.png',
  'https://shop.example.elsewhere.example/storage/v1/object/public/x.png',
  'https://shop.example@elsewhere.example/x.png',
  'data:text/html,<script>',
  '',
])('%j is left out', (uri) => {
  expect(ownPicture(uri)).toBeUndefined();
});
