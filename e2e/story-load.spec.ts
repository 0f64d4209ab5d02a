import { HEART, openPage, readPicture, waitForRest, type OpenPage } from './story-page';

let viewer: OpenPage;

beforeAll(async () => {
  viewer = await openPage(`/sdk/?id=${HEART}`);
});
afterAll(() => viewer?.close());

it('opens a story by its id and shows its first chapter', async () => {
  const { page, problems } = viewer;
  await page.waitForSelector('[data-progress="1.00"]');
  await waitForRest(page);
  await page.screenshot({ path: '.cache/test-artefacts/story-load.png' });

  const shown = await page.evaluate((id) => {
    const { modules, scene, timeline } = Orvex;
    const leaves = scene.getEnabledLeaves();
    return {
      modules: Object.keys(modules.modules),
      chapter: timeline.activeRoot?._nowBranch?.id === `${id}_0`,
      hasAssets: leaves.length > 10 && leaves.every((leaf) => scene.objects[leaf].isRenderable()),
    };
  }, HEART);
  expect(shown).toEqual({ modules: [HEART], chapter: true, hasAssets: true });
  expect(new Set(await readPicture(page)).size).toBeGreaterThan(50);
  expect(problems).toEqual([]);
});
