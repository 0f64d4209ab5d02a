import { Orvex } from '../orvex';

it('keeps the background colour, and gives copies', () => {
  const { bg } = Orvex.renderer;
  bg.setBGColor('red');
  expect(bg.getBGColor()).toBeNull();
  const color = [0, 0, 0, 1, 1, 1, 1, 1];
  bg.setBGColor(color);
  bg.setBGColor(undefined);
  bg.getBGColor()!.length = 0;
  expect(bg.getBGColor()).toEqual(color);
});
