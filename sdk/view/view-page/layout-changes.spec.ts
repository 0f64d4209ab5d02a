import { followPlace } from './layout-changes';

const drawn = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

it('tells the last place of an element whose size changes to and fro between two frames', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  const element = document.body.appendChild(document.createElement('div'));
  const setWidth = (width: number) => (element.style.width = `${width}px`);
  const widths: number[] = [];
  const subscription = followPlace(element).subscribe(({ width }) => widths.push(width));

  setWidth(200);
  await drawn();
  setWidth(100);
  vi.runAllTimers();
  setWidth(200);
  await drawn();
  vi.runAllTimers();
  expect(widths.at(-1)).toBe(200);

  subscription.unsubscribe();
  element.remove();
  vi.useRealTimers();
});
