import { mkdir, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { Page } from 'playwright';
import { PICTURES } from '../backend/chapter-pictures';
import { STORIES } from '../backend/story-answers';
import type { Point } from '../engine/types';
import { openPage, waitForRest } from './story-page';

/** Takes the pictures of the sample's chapters anew, as the viewer shows them. Run by `npm run pictures`. */

/** Of the pictures' sides, in pixels. */
const LARGE = 640;
const SMALL = 256;
/** Before the end of a chapter, in seconds: there the heart is wide, and blood fills the aorta. */
const MOMENT = 1.3;
/** To that of the first chapter's picture. A cover fills pages of any shape, and cuts off up to half of itself. */
const COVER_DISTANCE = 1.7;
/** The same for the small picture in a list, which the model fills. */
const TILE_DISTANCE = 0.85;
const SCENE_ALONE = `
  * { visibility: hidden !important; }
  .engine, .engine canvas { visibility: visible !important; }
`;

for (const story of STORIES) {
  const id = story.replace('.json', '');
  const name = basename(id);
  const { page, close } = await openPage(`/sdk/?id=${id}&ui-info=false`, {
    width: LARGE,
    height: LARGE,
  });
  await page.waitForSelector('[data-progress="1.00"]');
  await page.addStyleTag({ content: SCENE_ALONE });
  const count = await page.evaluate(() => Orvex.timeline.activeRoot!._chapters.length);
  for (let chapter = 0; chapter < count; chapter++) {
    if (chapter) await page.keyboard.press('.');
    await playChapter(page, chapter);
    const large = await page.screenshot({ type: 'jpeg', quality: 55 });
    const small = await shrink(page, large);
    for (const [size, picture] of Object.entries({ small, large })) {
      const folder = join(PICTURES, name, size);
      await mkdir(folder, { recursive: true });
      await writeFile(join(folder, `${chapter}.jpg`), picture);
    }
    if (chapter) continue;
    const { eye, look } = await page.evaluate(() =>
      structuredClone(Orvex.renderer.camera.getLookAt()),
    );
    const takeFrom = (distance: number) => takeStory(page, eye, look, distance);
    const tile = await shrink(page, await takeFrom(TILE_DISTANCE));
    await writeFile(join(PICTURES, name, 'small', 'cover.jpg'), tile);
    const cover = await takeFrom(COVER_DISTANCE);
    await writeFile(join(PICTURES, name, 'large', 'cover.jpg'), cover);
  }
  await close();
}

/** Nearly to its end. */
async function playChapter(page: Page, chapter: number): Promise<void> {
  await page.waitForFunction(
    ([index, moment]) => {
      const { timeline } = Orvex;
      const { _chapters: chapters, _nowBranch: shown } = timeline.activeRoot!;
      const length = chapters[index].getTimeFrame().lastTime;
      if (shown !== chapters[index] || timeline.time < timeline._time1 + length - moment)
        return false;
      timeline.pause();
      return true;
    },
    [chapter, MOMENT] as const,
  );
  await waitForRest(page);
}

/** With the eye nearer to what it looks at, or further away. */
async function takeStory(page: Page, eye: Point, look: Point, distance: number): Promise<Buffer> {
  const move = (axis: keyof Point) => look[axis] + distance * (eye[axis] - look[axis]);
  const place = { x: move('x'), y: move('y'), z: move('z') };
  await page.evaluate((eye) => Orvex.renderer.camera.setLookAt({ eye }), place);
  await waitForRest(page);
  return page.screenshot({ type: 'jpeg', quality: 55 });
}

async function shrink(page: Page, picture: Buffer): Promise<Buffer> {
  const data = await page.evaluate(
    async ([source, side]) => {
      const image = new Image();
      image.src = `data:image/jpeg;base64,${source}`;
      await image.decode();
      const canvas = document.createElement('canvas');
      canvas.width = canvas.height = side;
      const context = canvas.getContext('2d')!;
      context.imageSmoothingQuality = 'high';
      context.drawImage(image, 0, 0, side, side);
      return canvas.toDataURL('image/jpeg', 0.75).split(',')[1];
    },
    [picture.toString('base64'), SMALL] as const,
  );
  return Buffer.from(data, 'base64');
}
