import { HEART, openPage } from './story-page';

const VENTRICLE = { clientX: 843, clientY: 500 };

it('opens anew when it is asked for again before it covers the model', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  const menu = page.getByRole('menu', { name: 'Right ventricle' });
  const click = () =>
    page.evaluate((place) => {
      const canvas = document.querySelector('#theCanvas')!;
      for (const type of ['mousedown', 'contextmenu', 'mouseup']) {
        canvas.dispatchEvent(new MouseEvent(type, { ...place, button: 2, bubbles: true }));
      }
    }, VENTRICLE);
  await click();
  await menu.waitFor();
  const first = await menu.elementHandle();
  await click();
  await first!.waitForElementState('hidden');
  await menu.waitFor();
});
