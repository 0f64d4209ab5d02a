import { HEART, openPage, readPicture, waitForRest } from './story-page';

it('shows what people choose by name, also behind others, and undoes that at once', async () => {
  const { page, problems, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  const undo = page.getByRole('button', { name: 'Undo' });
  /** How many points of the picture are as yellow as what is chosen. */
  const countYellow = async () => {
    const picture = await readPicture(page);
    return picture.filter((red, at) => {
      const [green, blue] = picture.slice(at + 1, at + 3);
      return at % 3 === 0 && red > 180 && green > 140 && blue < 0.6 * green;
    }).length;
  };
  const choose = async (name: string) => {
    await page.getByRole('searchbox').fill(name);
    await page.locator('.tree-node__label', { hasText: name }).click();
    await waitForRest(page);
    expect(await countYellow()).toBeGreaterThan(50);
  };
  await page.keyboard.press('/');
  await choose('Ascending aorta');
  expect(await undo.count()).toBe(0);
  await choose('Mitral valve');
  await undo.click();
  await undo.waitFor({ state: 'detached' });

  await page.getByRole('tab', { name: 'Tree' }).click();
  await page.getByRole('searchbox').fill('Fifth thoracic vertebra');
  await page.getByRole('button', { name: 'Expand Skeleton' }).click();
  await page.getByRole('button', { name: 'Expand Spine' }).click();
  await choose('Fifth thoracic vertebra');
  await undo.click();
  await undo.waitFor({ state: 'detached' });
  expect(problems).toEqual([]);
});
