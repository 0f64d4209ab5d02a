/*
 * Checks that the hash is parsed again only when its text has changed, and how odd pairs are read.
 */
import { Orvex } from '../orvex';

it('reads the pairs behind the page address anew when they change', () => {
  const { request } = Orvex;
  location.hash = '#a=1,b=%20=3,c';
  // Whatever follows a second "=" is dropped.
  expect({ ...request.getHashParams() }).toEqual({ a: '1', b: '%20', c: undefined });
  expect(request.getHashParams()).toBe(request.getHashParams());
  location.hash = '#a=2,a=3';
  expect([request.getHashParam('a'), request.getHashParam('b')]).toEqual(['3', undefined]);
  location.hash = '';
  expect({ ...request.getHashParams() }).toEqual({ '': undefined });
});
